"use strict";
// Common to both pages of the formula editor.

const element = (id) => document.getElementById(id);
const receivers = {};
let isFilled = false;  // the fields show the formula

// Gives the editor a command. Its answer, if it has one, goes to `receive`.
function command(name, request, receive) {
  receivers[name] = (form, func, state, answer) => receive && receive(JSON.parse(answer));
  sendToProgram([++lastCall, "vyrBjzb", JSON.stringify({ zbFunc: name, ...request }), "receivers." + name]);
}

function tell(text, isGood) {
  setText(element("message"), text.trim(), isGood ? "good" : "bad");
}

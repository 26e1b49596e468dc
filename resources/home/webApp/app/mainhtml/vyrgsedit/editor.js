"use strict";
// Common to both pages of the formula editor.

const element = (id) => document.getElementById(id);
const receivers = {};

// Gives the editor a command. Its answer, if it has one, goes to `receive`.
async function command(name, request, receive) {
  await loaded;
  receivers[name] = (form, func, state, answer) => receive && receive(JSON.parse(answer));
  const json = encodeURIComponent(JSON.stringify({ zbFunc: name, ...request }));
  location.href = "vyr-frame:WebCall;;;;vyrBjzb;;" + json + ";;receivers." + name;
}

function tell(text, isGood) {
  setText(element("message"), text.trim(), isGood ? "good" : "bad");
}

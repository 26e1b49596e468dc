if(TARGET ui_theme)
  vyr_bench(ui/theme LINK ui_theme)
  vyr_bench(ui/widgets LINK ui_widgets)
endif()

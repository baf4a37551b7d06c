import { app, BrowserWindow, ipcMain, Notification, shell } from "electron";
import { startShell } from "./startShell.ts";

// Not awaited: "ready" fires only after this module has finished loading.
void startShell(
  { app, BrowserWindow, ipcMain, Notification, shell },
  {
    platform: process.platform,
    mainModuleUrl: import.meta.url,
    devServerUrl: process.env["QUORVEX_DEV_SERVER_URL"],
  },
);

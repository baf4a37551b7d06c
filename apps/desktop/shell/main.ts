import { app, BrowserWindow, ipcMain, Notification, shell } from "electron";
import { startShell } from "./startShell.ts";

/** Filled in by the build. */
declare const FILE_ORIGINS: string[];

// Not awaited: "ready" fires only after this module has finished loading.
void startShell(
  { app, BrowserWindow, ipcMain, Notification, shell },
  {
    platform: process.platform,
    mainModuleUrl: import.meta.url,
    fileOrigins: FILE_ORIGINS,
    devServerUrl: process.env["QUORVEX_DEV_SERVER_URL"],
  },
);

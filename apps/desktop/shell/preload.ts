/*
 * Passes Electron's bridge objects and the page's isolation state to publishBridge.
 */
import { contextBridge, ipcRenderer } from "electron";
import { publishBridge } from "./publishBridge.ts";

publishBridge({ contextBridge, ipcRenderer }, process.contextIsolated);

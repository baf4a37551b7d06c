/*
 * Puts the bridge's globals into the page, through contextBridge when the page is isolated and by
 * plain assignment when it isn't. The page's calls go out over a message channel around
 * ipcRenderer, and messages come back through a wrapper that drops the event before the listener
 * runs.
 */
import { type ChannelListener, createBridge, type MessageChannelToShell } from "./protocol.ts";

export interface PageToolkit {
  contextBridge: Pick<Electron.ContextBridge, "exposeInMainWorld">;
  ipcRenderer: Pick<Electron.IpcRenderer, "send" | "invoke" | "on" | "removeListener">;
}

type IpcListener = (event: unknown, ...args: unknown[]) => void;

/** Listeners don't get the message's event, which would hand the page the whole of `ipcRenderer`. */
function messageChannel(ipc: PageToolkit["ipcRenderer"]): MessageChannelToShell {
  const wrappers = new WeakMap<ChannelListener, IpcListener>();
  return {
    send: (channel, ...args) => ipc.send(channel, ...args),
    invoke: (channel, ...args) => ipc.invoke(channel, ...args),
    on(channel, listener) {
      // A listener that is registered again gets its earlier wrapper. removeListener matches by
      // function identity, so a fresh wrapper here would leave the earlier one impossible to
      // remove.
      const wrapper: IpcListener =
        wrappers.get(listener) ?? ((_event, ...args) => listener(...args));
      wrappers.set(listener, wrapper);
      ipc.on(channel, wrapper);
    },
    removeListener(channel, listener) {
      const wrapper = wrappers.get(listener);
      if (wrapper) ipc.removeListener(channel, wrapper);
    },
  };
}

export function publishBridge(
  { contextBridge, ipcRenderer }: PageToolkit,
  isIsolated: boolean,
): void {
  const bridge = createBridge(messageChannel(ipcRenderer));
  // Without isolation the preload script shares the page's globals, and exposeInMainWorld would
  // throw.
  if (!isIsolated) {
    Object.assign(globalThis, bridge);
    return;
  }
  try {
    for (const [name, value] of Object.entries(bridge))
      contextBridge.exposeInMainWorld(name, value);
  } catch (error) {
    console.error("[shell] the bridge could not be published:", error);
  }
}

/** For tests: a shell toolkit without a screen. It records what it is asked and connects page and main process. */
import { EventEmitter } from "node:events";
import { vi } from "vitest";
import type { PageToolkit } from "./publishBridge.ts";
import type { Toolkit } from "./toolkit.ts";

type Handler = (event: { sender: unknown }, ...args: unknown[]) => unknown;

/**
 * Plays a window's page as the main process sees it. Events emitted on the page itself, such as
 * will-navigate, are for the shell's listeners, while the inbox carries messages to the page's
 * side.
 */
class RecordedPage extends EventEmitter {
  /** Messages from the main process arrive here. */
  readonly inbox = new EventEmitter();
  destroyed = false;
  url = "";
  openHandler?: (details: { url: string }) => unknown;
  toggleDevTools = vi.fn();
  downloadURL = vi.fn();
  getURL = () => this.url;
  isDestroyed = () => this.destroyed;
  /**
   * The extra first argument takes the place of Electron's event, so a bridge that failed to strip
   * it would hand it to the page's handler.
   */
  send = (channel: string, ...args: unknown[]) =>
    this.inbox.emit(channel, { sender: "ipc" }, ...args);
  /**
   * The handler is kept, so that a test can call it and read its answer.
   */
  setWindowOpenHandler = (handler: RecordedPage["openHandler"]) => (this.openHandler = handler);
}

/**
 * Builds a fresh set of records, handlers and classes on each call, so two toolkits share no
 * windows or mocks.
 */
export function recordingToolkit({ isPackaged = true } = {}) {
  const windows: RecordedWindow[] = [];
  const notices: RecordedNotice[] = [];
  const openedLinks: string[] = [];
  const handlers = new Map<string, Handler>();
  const app = Object.assign(new EventEmitter(), {
    isPackaged,
    whenReady: () => Promise.resolve(),
    setAppUserModelId: vi.fn(),
    quit: vi.fn(),
  });

  class RecordedWindow extends EventEmitter {
    /**
     * This is the live array, not a copy: a list that was read earlier changes when a window opens
     * or closes.
     */
    static getAllWindows = () => windows;
    static getFocusedWindow = () => windows.find(({ state }) => state.focused) ?? null;
    static fromWebContents = (page: unknown) =>
      windows.find(({ webContents }) => webContents === page) ?? null;

    readonly options: Electron.BrowserWindowConstructorOptions;
    readonly webContents = new RecordedPage();
    readonly state = { shown: false, focused: false, minimized: false, maximized: false };

    constructor(options: Electron.BrowserWindowConstructorOptions) {
      super();
      this.options = options;
      windows.push(this);
      // Fields are initialised right after super(), so listeners already get a window with its
      // page, state and methods, although the caller doesn't have it yet.
      app.emit("browser-window-created", {}, this);
    }

    center = vi.fn();
    setMinimumSize = vi.fn();
    setWindowButtonPosition = vi.fn();
    setBackgroundColor = vi.fn();
    loadURL = (url: string) => Promise.resolve((this.webContents.url = url));
    loadFile = (path: string) => this.loadURL(`file://${path}`);
    show = () => (this.state.shown = true);
    focus = () => (this.state.focused = true);
    minimize = () => Object.assign(this.state, { minimized: true, focused: false });
    restore = () => (this.state.minimized = false);
    maximize = () => (this.state.maximized = true);
    unmaximize = () => (this.state.maximized = false);
    isMinimized = () => this.state.minimized;
    isMaximized = () => this.state.maximized;
    /**
     * The page is marked destroyed before the app hears of the last window, so a listener of that
     * event sees the final state.
     */
    close(): void {
      this.webContents.destroyed = true;
      windows.splice(windows.indexOf(this), 1);
      if (windows.length === 0) app.emit("window-all-closed");
    }
  }

  class RecordedNotice extends EventEmitter {
    static isSupported = vi.fn(() => true);
    readonly options: Electron.NotificationConstructorOptions;

    constructor(options: Electron.NotificationConstructorOptions) {
      super();
      this.options = options;
    }

    /**
     * A notice is recorded when it is shown, not when it is constructed.
     */
    show = () => notices.push(this);
  }

  // Listeners and invoke handlers share one map with one entry per channel, so a second
  // registration on a channel replaces the first.
  const register = (channel: string, handler: Handler) => handlers.set(channel, handler);
  const toolkit = {
    app,
    BrowserWindow: RecordedWindow,
    Notification: RecordedNotice,
    ipcMain: { on: register, handle: register },
    shell: { openExternal: (link: string) => Promise.resolve(openedLinks.push(link)) },
  } as unknown as Toolkit;

  // Gives the page's end of the connection. The sender is the recorded page itself, which lets
  // fromWebContents find its window by identity.
  function ipcRendererOf(sender: RecordedPage): PageToolkit["ipcRenderer"] {
    // Runs the handler at once and returns its result, which invoke needs. A channel without a
    // handler gives undefined.
    const send = (channel: string, ...args: unknown[]) =>
      handlers.get(channel)?.({ sender }, ...args);
    const invoke = (channel: string, ...args: unknown[]) => Promise.resolve(send(channel, ...args));
    // The methods are added to the inbox itself, so on and removeListener work on the same emitter
    // that the page's send feeds.
    return Object.assign(sender.inbox, { send, invoke }) as unknown as PageToolkit["ipcRenderer"];
  }

  return {
    toolkit,
    app,
    windows,
    notices,
    openedLinks,
    isSupported: RecordedNotice.isSupported,
    ipcRendererOf,
  };
}

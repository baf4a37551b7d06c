/** Everything that the page and the shell know of each other. */

export const CHANNELS = {
  windowControl: "window-control",
  openLink: "open-external-link",
  showNotice: "notification:show",
  noticeSupport: "notification:is-supported",
  noticeClicked: "notification:clicked",
} as const;

export type WindowCommand = "close" | "minimize" | "maximize";
export type Urgency = "normal" | "critical" | "low";

export interface NativeNotice {
  id?: string;
  title: string;
  body?: string;
  channel?: string;
  urgency?: Urgency;
  silent?: boolean;
  data?: unknown;
}

export type ShowResult = { ok: true } | { ok: false; reason: string };

export type ChannelListener = (...args: unknown[]) => void;

/** The two globals that the bridge script publishes into the page. */
export interface Bridge {
  api: {
    window: Record<WindowCommand, () => void>;
    notifications: {
      show: (notice: NativeNotice) => Promise<ShowResult>;
      isSupported: () => Promise<boolean>;
      /** Returns a function that removes the handler. */
      onClicked: (handler: (id: string | null) => void) => () => void;
    };
  };
  shellIpc: MessageChannelToShell;
}

export interface MessageChannelToShell {
  send: (channel: string, ...args: unknown[]) => void;
  invoke: (channel: string, ...args: unknown[]) => Promise<unknown>;
  on: (channel: string, listener: ChannelListener) => void;
  removeListener: (channel: string, listener: ChannelListener) => void;
}

/** The bridge on top of a message channel: the real one, or the development stand-in. */
export function createBridge(shellIpc: MessageChannelToShell): Bridge {
  const command = (name: WindowCommand) => () => shellIpc.send(CHANNELS.windowControl, name);
  return {
    shellIpc,
    api: {
      window: {
        close: command("close"),
        minimize: command("minimize"),
        maximize: command("maximize"),
      },
      notifications: {
        show: (notice) => shellIpc.invoke(CHANNELS.showNotice, notice) as Promise<ShowResult>,
        isSupported: async () => (await shellIpc.invoke(CHANNELS.noticeSupport)) === true,
        onClicked(handler) {
          const listener: ChannelListener = (id) => handler(typeof id === "string" ? id : null);
          shellIpc.on(CHANNELS.noticeClicked, listener);
          return () => shellIpc.removeListener(CHANNELS.noticeClicked, listener);
        },
      },
    },
  };
}

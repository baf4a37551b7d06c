/** The page's only way to the operating system. */
import { type Bridge, CHANNELS } from "../../../shell/protocol.ts";

/** Empty when the page runs outside the shell. */
export function bridge(): Partial<Bridge> {
  return globalThis as Partial<Bridge>;
}

/** Opens an https, mailto or WhatsApp address outside the app. The shell drops any other. */
export function openExternal(address: string): void {
  bridge().shellIpc?.send(CHANNELS.openLink, address);
}

/** True for a page of the client, such as "/companies". */
export function isAppPath(link: string): boolean {
  return /^\/(?![/\\])/u.test(link);
}

/** Opens a link that the server sent: a page of the client, or an https address. */
export function openAnnouncementLink(link: string, navigate: (path: string) => unknown): void {
  if (isAppPath(link)) navigate(link);
  else if (/^https:\/\//iu.test(link)) openExternal(link);
}

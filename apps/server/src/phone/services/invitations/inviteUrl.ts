import { getBaseUrl } from "../../../platform/documentSite.ts";
import { settings } from "../../../platform/settings.ts";

/** The address of the pages that hand over to the phone app, without a trailing slash. */
export function linkBase(): string {
  return (settings().MOBILE_LINK_BASE || `${getBaseUrl()}/app`).replace(/\/$/u, "");
}

export function inviteUrl(token: string): string {
  return `${linkBase()}/invite/${token}`;
}

/** Chooses the URL for polling a submission. */
import { hmrcService } from "../../govtalk/hmrcService.ts";

const HMRC_DOMAIN = "tax.service.gov.uk";

/** Polls carry the password and token, so only configured origins and HMRC's own hosts are trusted. */
function isTrusted(url: URL): boolean {
  const { submitUrl, pollUrl } = hmrcService();
  const given = [submitUrl, pollUrl].filter(Boolean).map((address) => new URL(address).origin);
  const isHmrc = url.hostname === HMRC_DOMAIN || url.hostname.endsWith(`.${HMRC_DOMAIN}`);
  return given.includes(url.origin) || (url.protocol === "https:" && isHmrc);
}

/** The URL that HMRC returned if it is trusted, otherwise the configured one. */
export function pollAddress(named: string | null | undefined): string {
  return named && URL.canParse(named) && isTrusted(new URL(named)) ? named : hmrcService().pollUrl;
}

/** Where a submission is asked after. */
import { hmrcService } from "../../govtalk/hmrcService.ts";

const HMRC_DOMAIN = "tax.service.gov.uk";

/** Only the addresses that this process was given, and HMRC's own, are told the password and the token. */
function isTrusted(url: URL): boolean {
  const { submitUrl, pollUrl } = hmrcService();
  const given = [submitUrl, pollUrl].filter(Boolean).map((address) => new URL(address).origin);
  const isHmrc = url.hostname === HMRC_DOMAIN || url.hostname.endsWith(`.${HMRC_DOMAIN}`);
  return given.includes(url.origin) || (url.protocol === "https:" && isHmrc);
}

/** The address that HMRC named, if it can be trusted, and the usual one otherwise. */
export function pollAddress(named: string | null | undefined): string {
  return named && URL.canParse(named) && isTrusted(new URL(named)) ? named : hmrcService().pollUrl;
}

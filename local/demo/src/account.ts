/** Creates a bureau's account: registers, confirms the address by the mailed link, and signs in. */
import { setTimeout as delay } from "node:timers/promises";
import { type Api, apiAt, Refused } from "./api.ts";

export interface Login {
  email: string;
  password: string;
}

interface Mail {
  to: string[];
  links: string[];
}

const MAIL_TRIES = 100;
const MAIL_WAIT_MS = 100;

const NO_ACCOUNT_YET = ["LOGIN_FAILED", "EMAIL_NOT_VERIFIED"];

/** Null if the address has no account, or is not confirmed yet. */
export async function signIn(url: string, login: Login): Promise<Api | null> {
  type Body = { status: "success"; token: string } | { status: "error"; code: string };
  const body = await apiAt(url).call<Body>("POST", "/auth/login", login);
  if (body.status === "success") return apiAt(url, body.token);
  if (NO_ACCOUNT_YET.includes(body.code)) return null;
  throw new Refused("POST /auth/login", { status: 200, body });
}

/** The newest link that was mailed to `address`. `mailUrl` is the mail catcher's web address. */
async function mailedLink(mailUrl: string, address: string): Promise<string> {
  for (let tries = 0; tries < MAIL_TRIES; tries += 1) {
    const mails = (await (await fetch(`${mailUrl}/messages`)).json()) as Mail[];
    const link = mails.find(({ to }) => to.includes(address))?.links[0];
    if (link) return link;
    await delay(MAIL_WAIT_MS);
  }
  throw new Error(`no mail has come to ${address}`);
}

/** Creates a bureau's account, and returns an API client that is signed in to it. */
export async function openBureau(
  url: string,
  mailUrl: string,
  login: Login,
  details: object = {},
): Promise<Api> {
  const api = apiAt(url);
  await api.call("POST", "/auth/register", {
    type: "agent",
    ...login,
    title: "Mrs",
    gender: "female",
    firstName: "Grace",
    lastName: "Hill",
    agentName: "Hill Payroll Bureau",
    payeAgentIdCode: "AG-1001",
    companyFullAddress: "4 Park Row",
    companyCity: "Leeds",
    companyPostcode: "LS1 5HD",
    companyTelephone: "01130000000",
    ...details,
  });
  const link = await mailedLink(mailUrl, login.email);
  await api.call("POST", "/auth/email/verify", { token: link.split("#t=")[1] });
  const bureau = await signIn(url, login);
  if (!bureau) throw new Error(`the new account of ${login.email} can't sign in`);
  return bureau;
}

/** A protected link to try on the document site. */
import { idText } from "@quorvex/rules/rti/fieldText";
import type { Client } from "./office.ts";
import { payrollRows } from "./payRun.ts";

/**
 * Serves as the heading and as the key by which letterLink finds a letter made earlier.
 */
const TITLE = "Welcome to your payroll service";
const HTML = `<h1>${TITLE}</h1><p>Your staff are paid on the 28th. Please send us any changes by the 20th.</p>`;
const ACCESS_CODE = "PENNINE28";

async function letterLink({ bureau, companyId }: Client): Promise<string> {
  type Letter = { _id: string; title: string };
  const { data } = await bureau.call<{ data: Letter[] }>("GET", `/documents?company=${companyId}`);
  const form = { title: TITLE, html: HTML, company: companyId };
  // The letter is created once and then reused, but each call asks for a new link to it.
  const letter =
    data.find(({ title }) => title === TITLE) ??
    (await bureau.call<{ data: Letter }>("POST", "/documents", form)).data;
  const protection = { type: "code", code: ACCESS_CODE };
  const request = { kind: "document", resourceId: letter._id, channel: "copyLink", protection };
  const { url } = await bureau.call<{ url: string }>("POST", "/public-links", request);
  return `a shared letter, which opens with the code ${ACCESS_CODE}: ${url}`;
}

/** A line to print: the leaver's P45, or a letter while nobody has left in this tax year. */
export async function demonstrationLink(client: Client): Promise<string> {
  // Anyone whose status isn't active counts as a leaver, and the first one found is used.
  const leaver = (await payrollRows(client)).find(({ status }) => status !== "active");
  if (!leaver) return letterLink(client);
  const path = `/employees/${idText(leaver._id)}/p45`;
  // An answer without a url is not an error here: the letter takes the P45's place, so there is a
  // link to show either way.
  const { body } = await client.bureau.ask<{ url?: string }>("POST", path, { channel: "copyLink" });
  if (!body.url) return letterLink(client);
  return `a shared P45, which opens with the NI number ${leaver.nicNumber}: ${body.url}`;
}

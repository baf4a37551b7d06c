/** Creates the demo data through `--api` and `--mail`, and prints the other sign-ins and what to try. */
import { parseArgs } from "node:util";
import { ukToday } from "@quorvex/rules/calendar/days";
import { addCasework } from "./casework.ts";
import { demonstrate } from "./demonstration.ts";
import { shareWithEmployer } from "./employerDocuments.ts";
import { addLibrary } from "./library.ts";
import { addRejectedRun, switchOnModules } from "./livedIn.ts";
import { addMoreClients, GARAGE } from "./moreClients.ts";
import { addSecondJob } from "./phoneDocuments.ts";
import { demonstrateConversations } from "./phoneConversations.ts";
import { demonstratePhones, openInvitation, PHONE_LOGINS } from "./phones.ts";
import { openSecondBureau, SECOND_LOGIN } from "./secondBureau.ts";
import { demonstrationLink } from "./sharedLink.ts";
import { MEMBER_LOGIN } from "./workspace.ts";

/**
 * `hmrc` and `mobile-api` have no default, and leaving one out skips the steps that need it.
 * `parseArgs` throws on an unknown option, before the `try` below begins.
 */
const { values } = parseArgs({
  options: {
    api: { type: "string", default: "http://127.0.0.1:5001" },
    "mobile-api": { type: "string" },
    phone: { type: "string", default: "http://127.0.0.1:8081" },
    mail: { type: "string", default: "http://127.0.0.1:8025" },
    hmrc: { type: "string" },
  },
});

function printLogin(who: string, { email, password }: { email: string; password: string }): void {
  console.log(`${who.padEnd(32)}${email} / ${password}`);
}

try {
  // `||` instead of `??`, so that a variable that is set but empty also falls back to the UK date.
  const today = process.env["QUORVEX_TODAY"] || ukToday();
  // Comes first, because it signs in or creates the bureau and its client, which the later steps
  // build on.
  const made = await demonstrate({ url: values.api, mailUrl: values.mail, today });
  await addMoreClients(made.bureau);
  await addLibrary(made);
  await switchOnModules(made.bureau);
  const { bureau: secondBureau, agentCode } = await openSecondBureau(values.api, values.mail);
  printLogin("Desktop, a team member", MEMBER_LOGIN);
  printLogin("Desktop, a second bureau", SECOND_LOGIN);
  // Collects ideas as the steps succeed and prints them at the end, so a failed step leaves no
  // list that promises its data.
  const toTry = [
    `the pay run of ${made.payDay}, which is ready to send to HMRC`,
    `a transfer to the second bureau, whose agent code is ${agentCode}`,
    await demonstrationLink(made),
  ];

  // Runs after `addMoreClients`, which creates the garage: `addRejectedRun` quietly does nothing
  // if it finds no such company. It also skips a garage that already has a pay run, so a restart
  // adds no second one.
  if (values.hmrc) {
    const { companyName } = GARAGE;
    await addRejectedRun(made.bureau, { companyName, today, hmrcUrl: values.hmrc });
    toTry.push(`the pay run of ${companyName}, which HMRC has rejected`);
  }

  const mobileUrl = values["mobile-api"];
  if (mobileUrl) {
    const isFirstStart = await demonstratePhones(made, { mobileUrl, mailUrl: values.mail });
    // Sharing isn't repeatable, so it depends on the first start. The steps after it are called on
    // every start.
    if (isFirstStart) await shareWithEmployer(made);
    await addSecondJob(made.bureau, PHONE_LOGINS.employee.email, today);
    await demonstrateConversations(made, mobileUrl, today);
    printLogin("Phone, a leaver", PHONE_LOGINS.leaver);
    printLogin("Phone, the company's Owner", PHONE_LOGINS.owner);
    printLogin("Phone, a Viewer", PHONE_LOGINS.viewer);
    toTry.push(await openInvitation(made, values.phone));
  }

  // Needs the garage in the first bureau. A third bureau gets a company with the same references,
  // so the second bureau's claim matches two. Without `mobileUrl` it leaves out the Owner who
  // waits to be verified.
  await addCasework({ url: values.api, mailUrl: values.mail, mobileUrl }, secondBureau);
  toTry.push("the admin panel's Support, Transfers and Mobile access, where cases wait for you");

  console.log("\nThings to try:");
  // An idea may span several lines. Indenting the later ones by two spaces lines them up with the
  // text after "- ".
  for (const idea of toTry) console.log(`- ${idea.replaceAll("\n", "\n  ")}`);
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  // Sets the code instead of calling `process.exit`, so that pending output is still written
  // before the process ends with a failure.
  process.exitCode = 1;
}

/** Makes the demonstration at `--api` and `--mail`, and tells how to play with it. */
import { parseArgs } from "node:util";
import { ukToday } from "@quorvex/rules/calendar/days";
import { type Demonstration, demonstrate, LOGIN } from "./demonstration.ts";
import { DEMO_INSTALL_ID, demonstratePhones, openInvitation, PHONE_LOGINS } from "./phones.ts";
import { openSecondBureau, SECOND_LOGIN } from "./secondBureau.ts";
import { demonstrationLink } from "./sharedLink.ts";
import { MEMBER_LOGIN } from "./workspace.ts";

const { values } = parseArgs({
  options: {
    api: { type: "string", default: "http://127.0.0.1:5001" },
    "mobile-api": { type: "string" },
    phone: { type: "string", default: "http://127.0.0.1:8081" },
    mail: { type: "string", default: "http://127.0.0.1:8025" },
  },
});

/** Three requests for a shell. The API turns away whoever says that he is curl. */
function requestsFor({ companyId, runId, payDay }: Demonstration): string {
  const [year, month] = payDay.split("-").map(Number);
  const runs = `${values.api}/payroll/company/${companyId}/batch`;
  const asked = `curl -sA desktop -w '\\n' -H "authorization: Bearer $TOKEN"`;
  return [
    `TOKEN=$(curl -sA desktop -H 'content-type: application/json' -d '${JSON.stringify(LOGIN)}' ${values.api}/auth/login | sed 's/.*"token":"\\([^"]*\\).*/\\1/')`,
    `${asked} '${runs}?year=${year}&month=${month}'`,
    `${asked} -X POST ${runs}/${runId}/submit`,
  ].join("\n");
}

/** The demonstration's device is trusted, so its sign-in needs no mailed code. */
function phoneRequests(mobileUrl: string): string {
  const { employee, leaver, owner, viewer } = PHONE_LOGINS;
  const credentials = JSON.stringify({ ...employee, device: { installId: DEMO_INSTALL_ID } });
  return [
    `on the phone, with the password "${employee.password}": the employee ${employee.email}, the leaver ${leaver.email},`,
    `the Owner ${owner.email} and the Viewer ${viewer.email}; to sign one of them in and see their companies:`,
    `PHONE=$(curl -s -H 'content-type: application/json' -d '${credentials}' ${mobileUrl}/v1/auth/login | sed 's/.*"accessToken":"\\([^"]*\\).*/\\1/')`,
    `curl -s -w '\\n' -H "authorization: Bearer $PHONE" ${mobileUrl}/v1/me`,
  ].join("\n");
}

try {
  const today = process.env["QUORVEX_TODAY"] || ukToday();
  const made = await demonstrate({ url: values.api, mailUrl: values.mail, today });
  console.log(`sign in as ${LOGIN.email} with the password "${LOGIN.password}"`);
  console.log(`or as the team member ${MEMBER_LOGIN.email} with "${MEMBER_LOGIN.password}"`);
  const { agentCode } = await openSecondBureau(values.api, values.mail);
  console.log(
    `a second bureau to move the client to has the agent code ${agentCode}: ${SECOND_LOGIN.email} with "${SECOND_LOGIN.password}"`,
  );
  console.log(await demonstrationLink(made));
  console.log(`the next payday is ${made.payDay}; to sign in, look at its pay run and send it:`);
  console.log(requestsFor(made));
  const mobileUrl = values["mobile-api"];
  if (mobileUrl) {
    await demonstratePhones(made, { mobileUrl, mailUrl: values.mail });
    console.log(phoneRequests(mobileUrl));
    console.log(await openInvitation(made, values.phone));
  }
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  process.exitCode = 1;
}

/** The bureau's own office: a team member, a short chat, tasks, calendar events, notes and a support ticket. */
import type { NewEvent } from "@quorvex/contracts/api/events";
import type { NewNote } from "@quorvex/contracts/api/notes";
import type { Success } from "@quorvex/contracts/api/route";
import type { NewTicket } from "@quorvex/contracts/api/support";
import type { NewTask } from "@quorvex/contracts/api/tasks";
import type { ChatOverview } from "@quorvex/contracts/chat";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { type Login, signIn } from "./account.ts";
import type { Api } from "./api.ts";
import { addEmployee, type Client } from "./office.ts";
import { BUREAU_CLERK } from "./staff.ts";

/**
 * The account is created with TEMPORARY_PASSWORD and `addTeamMember` then changes it to this one,
 * so this login works from then on.
 */
export const MEMBER_LOGIN: Login = { email: "nadia@hill.example", password: "nine green ledgers" };
const TEMPORARY_PASSWORD = "one yellow envelope";

/**
 * The offsets used below are added to these two dates, so the demo's deadlines and events move
 * together with them.
 */
interface Days {
  today: Day;
  payDay: Day;
}

/**
 * Unwraps the `data` of an answer. `Item` is the caller's claim about its shape and isn't checked
 * at run time.
 */
async function listOf<Item>(api: Api, path: string): Promise<Item[]> {
  return (await api.call<Success<Item[]>>("GET", path)).data;
}

/** A team member is an employee of the bureau's own firm, and must replace the first password. */
async function addTeamMember({ bureau, companyId }: Client): Promise<{ api: Api; id: string }> {
  const companies = await listOf<{ _id: string; owner: boolean }>(bureau, "/companies");
  // The bureau sees client companies too, so the `owner` flag picks out its own firm.
  const firm = companies.find(({ owner }) => owner);
  if (!firm) throw new Error("the bureau has no firm of its own");
  const employeeId = await addEmployee({ bureau, companyId: firm._id }, BUREAU_CLERK);
  const firstLogin = { email: MEMBER_LOGIN.email, password: TEMPORARY_PASSWORD };
  // The employee belongs to the bureau's firm, while `companyIds` names the client company that
  // the member works on.
  const { data } = await bureau.call<Success<{ _id: string }>>("POST", "/team/member", {
    ...firstLogin,
    employeeId,
    companyIds: [companyId],
  });
  const invited = await signIn(bureau.url, firstLogin);
  const change = { currentPassword: TEMPORARY_PASSWORD, newPassword: MEMBER_LOGIN.password };
  // If the first sign-in gives nothing, the change is skipped and the check after the second
  // sign-in reports the failure.
  await invited?.call("PUT", "/auth/password", change);
  const api = await signIn(bureau.url, MEMBER_LOGIN);
  if (!api) throw new Error(`${MEMBER_LOGIN.email} can't sign in`);
  return { api, id: data._id };
}

/**
 * Each message is awaited before the next is sent, so the two voices alternate in the order
 * written here.
 */
async function chat({ bureau, companyId }: Client, member: Api): Promise<void> {
  const { data } = await bureau.call<Success<ChatOverview>>("GET", "/chat/conversations");
  // Takes the first conversation listed, so at least one must exist by now.
  const path = `/chat/conversations/${data.conversations[0]?.id}/messages`;
  const refs = [{ kind: "company", id: companyId }];
  await bureau.call("POST", path, { text: "Morning Nadia. Is this month's run ready?", refs });
  await member.call("POST", path, { text: "Yes, the figures are in and the FPS validates." });
  await bureau.call("POST", path, { text: "Lovely. I'll check it before we send it." });
  await member.call("POST", path, { text: "Thanks! I'll upload the pension file afterwards." });
}

/**
 * With payday on the 20th, the pay run is due that day and the pension upload on the 25th.
 * `assignee` needs the id of a member who already exists.
 */
function tasksOf(company: string, memberId: string, { today, payDay }: Days): NewTask[] {
  const forClient = { template: "company", company } as const;
  const assignee = { userId: memberId };
  return [
    { ...forClient, title: "Enter this month's hours", status: "done", assignee },
    {
      ...forClient,
      title: "Check the pay run and send the FPS",
      description: "HMRC must have the FPS on or before payday.",
      status: "inProgress",
      priority: "high",
      dueDate: payDay,
      tags: ["RTI"],
    },
    {
      ...forClient,
      title: "Upload the pension contributions",
      assignee,
      dueDate: addDays(payDay, 5),
      tags: ["Pensions"],
    },
    { title: "Review our engagement letters", priority: "low", dueDate: addDays(today, 21) },
  ];
}

/**
 * Times are a day joined to a clock time, with no zone. The payday reminder is 24 * 60 = 1440
 * minutes, one day ahead.
 */
function eventsOf(company: string, { today, payDay }: Days): NewEvent[] {
  const tomorrow = addDays(today, 1);
  return [
    {
      title: "Team catch-up",
      startDate: `${tomorrow}T09:30`,
      endDate: `${tomorrow}T10:00`,
      attendees: ["Grace Hill", "Nadia Shah"],
      recurrence: { enabled: true, frequency: "weekly" },
    },
    {
      title: "Payday at Pennine Joinery",
      type: "client",
      priority: "high",
      template: "company",
      company,
      startDate: `${payDay}T09:00`,
      allDay: true,
      recurrence: { enabled: true, frequency: "monthly" },
      reminder: { enabled: true, offsetMinutes: 24 * 60 },
    },
  ];
}

/**
 * With payday on the 20th, the reminder is dated the 23rd at 11:00.
 */
function notesOf(company: string, { payDay }: Days): NewNote[] {
  return [
    { title: "Year-end checklist", description: "Final FPS, P60s by 31 May, P11D(b) by 6 July." },
    {
      title: "Ask about the Christmas payday",
      description: "If they pay early, the FPS still shows the contractual payday.",
      type: "company",
      company,
      status: "important",
      reminder: { enabled: true, date: `${addDays(payDay, 3)}T11:00`, offset: "1h", repeat: 1 },
    },
  ];
}

const TICKET: NewTicket = {
  subject: "Moving a client over in the middle of the year",
  description: "A new client joins us next month. Where do we enter their year-to-date figures?",
  category: "payroll",
};

/**
 * Posts one body at a time, so the records are created in list order and a rejected call stops the
 * rest.
 */
async function postAll(api: Api, path: string, bodies: readonly object[]): Promise<void> {
  for (const body of bodies) await api.call("POST", path, body);
}

/** Runs once, so that a restart keeps what people changed or deleted. */
export async function addWorkspace(client: Client, days: Days): Promise<void> {
  const { bureau, companyId } = client;
  // Neither question depends on the other's answer, so both are asked at once.
  const [team, support] = await Promise.all([
    listOf(bureau, "/team/list"),
    bureau.call<Success<{ count: number }>>("GET", "/support/tickets"),
  ]);
  // The ticket comes last and can't be deleted, so it also marks an office whose member was removed.
  if (team.length > 0 || support.data.count > 0) return;
  // The member comes first because the chat needs the member's session and the tasks need the id.
  const member = await addTeamMember(client);
  await chat(client, member.api);
  await postAll(bureau, "/tasks", tasksOf(companyId, member.id, days));
  await postAll(bureau, "/events", eventsOf(companyId, days));
  await postAll(bureau, "/notes", notesOf(companyId, days));
  await bureau.call("POST", "/support/tickets", TICKET);
}

/** A bureau as it is after some years: clients with staff and pay history, a team, and the team's daily work. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { Types } from "mongoose";
import { scanCompanies } from "../src/office/inbox/scanner/scanCompanies.ts";
import { scanEmployees } from "../src/office/inbox/scanner/scanEmployees.ts";
import { chunksOf } from "../src/platform/chunks.ts";
import type { UserRecord } from "../src/records/accounts/users.ts";
import { Logs } from "../src/records/core/logs.ts";
import { ChatConversations } from "../src/records/office/chatConversations.ts";
import { ChatMessages } from "../src/records/office/chatMessages.ts";
import { Events } from "../src/records/office/events.ts";
import { Notes } from "../src/records/office/notes.ts";
import { Tasks } from "../src/records/office/tasks.ts";
import type { CompanyRecord } from "../src/records/workforce/companies.ts";
import { addPayHistory, hire, type PaidExample } from "./payHistory.ts";
import { makeCompany, makeTeamMember, makeUser } from "./people.ts";
import { EMPLOYER_REFERENCES } from "./reportableRuns.ts";

/** Last tax year and this one, up to the tests' day. */
export const PAY_DAYS: readonly Day[] = [2025, 2026]
  .flatMap((year) =>
    Array.from({ length: 12 }, (_, month) => `${year}-${String(month + 1).padStart(2, "0")}-25`),
  )
  .filter((day) => day > "2025-04-05" && day < "2026-10-26");

/**
 * With 25 clients, `addTeam` makes three members, who get 10, 10 and 5 of them.
 */
const COMPANIES_A_MEMBER = 10;
const TASKS_A_COMPANY = 4;
const LOGS_A_COMPANY = 20;
const MESSAGES_A_MEMBER = 50;
/**
 * The base for `dayOf`. Whole days are added to it, so each date falls at 09:00 UTC.
 */
const MONTH_START = new Date("2026-10-01T09:00:00Z").getTime();
const DAY_MS = 86_400_000;

/**
 * The companies are the documents that the build itself changed, so they already carry the
 * `teamID` that `addTeam` set.
 */
export interface GrownBureau {
  owner: UserRecord;
  companies: CompanyRecord[];
  /** The first employee of the first company. */
  employeeId: string;
}

/**
 * Both numbers multiply: 5 companies with 20 employees give 100 people, each hired with a pay
 * history over the 19 days of `PAY_DAYS`. The bureau's own company and its staff come on top.
 */
export interface BureauSize {
  companies: number;
  /** At each company. */
  employees: number;
}

/**
 * Makes one member for each chunk of clients, and a direct conversation between that member and
 * the owner. Without clients there is no team.
 */
async function addTeam(owner: UserRecord, own: CompanyRecord, clients: readonly CompanyRecord[]) {
  for (const assigned of chunksOf(clients, COMPANIES_A_MEMBER)) {
    // A team member is also an employee of the bureau's own company, so that record has to exist
    // first.
    const [employeeId] = await hire(own, 1);
    const member = await makeTeamMember({ agentId: owner._id, employeeId });
    // Saves the assignment and also leaves it on the document in memory, where `addOfficeWork`
    // reads it later.
    for (const company of assigned) await company.set({ teamID: member._id }).save();
    // The two ids are sorted, so the key is the same whichever of the two comes first. `lastSeq`
    // must equal the `seq` of the last message inserted below, which is 50.
    const conversation = await ChatConversations.create({
      key: `dm:${[owner.id, member.id].toSorted().join(":")}`,
      kind: "direct",
      tenantId: owner._id,
      members: [owner._id, member._id],
      lastSeq: MESSAGES_A_MEMBER,
      lastMessageAt: new Date(),
    });
    // `seq` runs from 1 to 50 without gaps. The member sends the odd numbers and the owner the
    // even ones.
    await ChatMessages.insertMany(
      Array.from({ length: MESSAGES_A_MEMBER }, (_, index) => ({
        conversationId: conversation._id,
        tenantId: owner._id,
        senderId: index % 2 === 0 ? member._id : owner._id,
        seq: index + 1,
        text: `Is the pay run of client ${index} ready?`,
      })),
    );
  }
}

async function addOfficeWork(owner: UserRecord, company: CompanyRecord): Promise<void> {
  const { companyName = "", _id } = company;
  const own = { ownerId: owner._id, ownerType: "agent", agentId: owner._id } as const;
  // The remainder keeps each date within 1 to 28 October: index 27 gives the 28th, and index 28
  // starts again at the 1st.
  const dayOf = (index: number) => new Date(MONTH_START + (index % 28) * DAY_MS);
  await Tasks.insertMany(
    Array.from({ length: TASKS_A_COMPANY }, (_, index) => ({
      ...own,
      title: `Check the pay run of ${companyName}`,
      status: index === 0 ? "done" : "todo",
      template: "company",
      company: _id,
      dueDate: dayOf(index),
    })),
  );
  // The length of the name spreads the calls of different clients over the month. A name of 12
  // characters gives indexes 15 and 29, so 16 October and, after the wrap, 2 October.
  await Events.insertMany(
    [3, 17].map((index) => ({
      ...own,
      title: `Call ${companyName}`,
      startDate: dayOf(index + companyName.length),
      endDate: dayOf(index + companyName.length),
    })),
  );
  await Notes.insertMany([{ ...own, title: companyName, content: "They pay on the 25th." }]);
  await Logs.insertMany(
    Array.from({ length: LOGS_A_COMPANY }, (_, index) => ({
      actorId: owner._id,
      actorType: "agent",
      agentId: owner._id,
      teamId: company.teamID,
      companyId: _id,
      category: "Employee",
      action: "employee.updated",
      createdAt: dayOf(index),
    })),
  );
}

/** Each payday has an accepted run. The inbox is empty until `fillInboxes`. */
export async function growBureau(
  { companies: count, employees }: BureauSize,
  examples: readonly PaidExample[],
): Promise<GrownBureau> {
  const owner = await makeUser();
  const own = await makeCompany({ agentId: owner._id, owner: true });
  const companies: CompanyRecord[] = [];
  let employeeId = "";
  for (let made = 0; made < count; made += 1) {
    // An ObjectId ends in a counter of six hex digits that goes up with each new id, so companies
    // made in one process get different references. An id that ends in 00a1f3 gives "A00A1F3".
    const reference = new Types.ObjectId().toHexString().slice(-6).toUpperCase();
    const company = await makeCompany({
      ...EMPLOYER_REFERENCES,
      agentId: owner._id,
      payeReference2: `A${reference}`,
    });
    const staff = await hire(company, employees);
    await addPayHistory(company, staff, PAY_DAYS, examples);
    // Keeps the first company's first employee, as later rounds find the value already set. It
    // stays empty if `count` is 0.
    employeeId ||= String(staff[0]);
    companies.push(company);
  }
  // Must come before the office work, because the logs copy each company's `teamID`.
  await addTeam(owner, own, companies);
  for (const company of companies) await addOfficeWork(owner, company);
  return { owner, companies, employeeId };
}

/** The deadlines and employee checks of every company, as the worker finds them. */
export async function fillInboxes(): Promise<void> {
  await scanCompanies();
  await scanEmployees();
}

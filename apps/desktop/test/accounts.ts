/** The people of a test system. Each is created through the API when a test first asks for it. */
import {
  addCompany,
  addEmployee,
  apiAt,
  type Login,
  openBureau,
  payrollRows,
  type Person,
} from "@quorvex/demo";
import type { Session, System } from "@quorvex/server/test/wholeSystem/system";
import { idText } from "@quorvex/rules/rti/fieldText";

/**
 * - owner: Grace Hill, the demonstration bureau's owner
 * - member: Tom Reed of her team, assigned to the demonstration company
 * - newAgent: another bureau, without any data
 * - employer: Priya Shah of Harbour Bakery Ltd, without employees
 */
export type Role = "owner" | "member" | "newAgent" | "employer";

export interface DemoIds {
  /** Pennine Joinery Ltd. */
  companyId: string;
  /** Amara Okafor, its director. */
  employeeId: string;
  /** The bureau's own company, which employs its team members. */
  ownCompanyId: string;
}

export const PASSWORD = "quiet harbour lantern";
export const TEMPORARY_PASSWORD = "borrowed green umbrella";

/** The form of a valid new employee; `number` (0 to 99) makes the NI number and payroll ID unique. */
export function personOf(number: number, details: Person["form"]): Person {
  const digits = String(number).padStart(2, "0");
  return {
    form: {
      gender: "male",
      dateOfBirth: "1990-05-14",
      nicNumber: `AB9000${digits}A`,
      payrollId: `T${digits}`,
      fullAddress: "8 Moor Road",
      city: "Leeds",
      postcode: "LS6 4BJ",
      payrollType: "M1",
      hoursBand: "D",
      salaryType: "fixed",
      fixedSalary: 30_000,
      dateStarted: "2021-09-01",
      starter: { source: "existing" },
      taxCode: "1257L",
      nicCategory: "A",
      workplacePension: "opt-out",
      ...details,
    },
  };
}

/** Confirms a new account with the token of the link that was mailed to it. */
export async function confirmEmail(system: System, email: string): Promise<void> {
  const { links } = await system.mail.next(email);
  await apiAt(system.apiUrl).call("POST", "/auth/email/verify", {
    token: links[0]?.split("#t=")[1],
  });
}

async function findDemoIds({ api: bureau }: Session): Promise<DemoIds> {
  type Companies = { data: { _id: string; owner: boolean; companyName: string }[] };
  const { data } = await bureau.call<Companies>("GET", "/companies?limit=100");
  const companyId = data.find(({ companyName }) => companyName.startsWith("Pennine"))?._id ?? "";
  const director = (await payrollRows({ bureau, companyId })).find(
    ({ payrollId }) => payrollId === "1001",
  );
  return {
    companyId,
    employeeId: idText(director?._id),
    ownCompanyId: data.find(({ owner }) => owner)?._id ?? "",
  };
}

export function accountsOf(system: System) {
  const sessions = new Map<Role, Promise<Session>>();
  let ids: Promise<DemoIds> | undefined;
  let members = 0;

  function demo(): Promise<DemoIds> {
    return (ids ??= sessionOf("owner").then(findDemoIds));
  }

  /** A team member of the owner who still has the temporary password. By default with a new company. */
  async function addMember(firstName: string, lastName: string, companyId?: string) {
    const { api: bureau } = await sessionOf("owner");
    const email = `${firstName}.${lastName}@hill.example`.toLowerCase();
    const number = 100 - ++members;
    const person = personOf(number, { firstName, lastName, role: "accountingManager" });
    const employeeId = await addEmployee(
      { bureau, companyId: (await demo()).ownCompanyId },
      person,
    );
    const company = { companyName: `${lastName} Trading Ltd`, payeReference2: `TM${number}` };
    const companyIds = [companyId ?? (await addCompany(bureau, company)).companyId];
    const login: Login = { email, password: TEMPORARY_PASSWORD };
    await bureau.call("POST", "/team/member", { ...login, employeeId, companyIds });
    return login;
  }

  /** Replaces a member's temporary password with `PASSWORD` and signs in. */
  async function activate(login: Login): Promise<Session> {
    const change = { currentPassword: login.password, newPassword: PASSWORD };
    await (await system.signIn(login)).api.call("PUT", "/auth/password", change);
    return system.signIn({ ...login, password: PASSWORD });
  }

  const SIGN_IN: Record<Role, () => Promise<Session>> = {
    owner: () => system.signIn(),
    member: async () => activate(await addMember("Tom", "Reed", (await demo()).companyId)),
    async newAgent() {
      const login = { email: "office@new-bureau.example", password: PASSWORD };
      await openBureau(system.apiUrl, system.mailUrl, login);
      return system.signIn(login);
    },
    async employer() {
      const login = { email: "priya@harbour.example", password: PASSWORD };
      await apiAt(system.apiUrl).call("POST", "/auth/register", {
        ...login,
        type: "employer",
        firstName: "Priya",
        lastName: "Shah",
        companyName: "Harbour Bakery Ltd",
      });
      await confirmEmail(system, login.email);
      return system.signIn(login);
    },
  };

  function sessionOf(role: Role): Promise<Session> {
    const session = sessions.get(role) ?? SIGN_IN[role]();
    sessions.set(role, session);
    return session;
  }

  return { sessionOf, demo, addMember, activate };
}

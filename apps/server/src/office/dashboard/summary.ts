/** The whole dashboard in one request. A card that fails comes back empty instead of failing the page. */
import type { DashboardParts, DashboardSummary } from "@quorvex/contracts/api/dashboard";
import { logFor } from "../../platform/log.ts";
import { Employees } from "../../records/workforce/employees.ts";
import type { Scope } from "../viewer.ts";
import { activity } from "./activity.ts";
import { type CompanyData, companyData } from "./companyData.ts";
import { countFor } from "./companyStatus.ts";
import { hmrcDates } from "./hmrcDates.ts";
import { LIMITS } from "./limits.ts";
import { newsList } from "./news.ts";
import { pendingPayrolls } from "./pendingPayrolls.ts";
import { currentPoll } from "./poll.ts";

type PartKey = keyof DashboardParts;

function emptyParts(): DashboardParts {
  return {
    companyStatus: { active: 0, inactive: 0 },
    activity: { items: [], nextCursor: null },
    pendingPayrolls: { items: [] },
    news: { items: [] },
    poll: { poll: null },
    hmrcDates: { items: [] },
  };
}

/**
 * Whether an employer's first employee is still to be added. Not so if the staff have left, or the company has moved to a
 * bureau.
 */
async function lacksStaff({ userType }: Scope, data: CompanyData): Promise<boolean> {
  if (userType !== "employer") return false;
  try {
    const companies = await data.companies();
    const companyId = { $in: companies.map(({ _id }) => _id) };
    return companies.length > 0 && !(await Employees.exists({ companyId }));
  } catch (error) {
    logFor("dashboard.lacksStaff").error("failed:", error);
    return false;
  }
}

export async function getSummary(scope: Scope): Promise<DashboardSummary> {
  const data = companyData(scope);
  const cards: { [Key in PartKey]: () => Promise<DashboardParts[Key]> } = {
    companyStatus: () => countFor(scope),
    activity: () => activity(scope, LIMITS.activity.byDefault),
    pendingPayrolls: () => pendingPayrolls(data, LIMITS.pendingPayrolls.byDefault),
    news: () => newsList(LIMITS.news.byDefault),
    poll: () => currentPoll(scope),
    hmrcDates: () => hmrcDates(data),
  };
  const parts = emptyParts();

  /** Returns the key when the card failed. */
  async function fill<Key extends PartKey>(key: Key): Promise<Key[]> {
    try {
      parts[key] = await cards[key]();
      return [];
    } catch (error) {
      logFor(`dashboard.${key}`).error("failed:", error);
      return [key];
    }
  }

  const [isWithoutStaff, failed] = await Promise.all([
    lacksStaff(scope, data),
    Promise.all((Object.keys(cards) as PartKey[]).map(fill)),
  ]);
  return { ...parts, failedParts: failed.flat(), ...(isWithoutStaff && { lacksStaff: true }) };
}

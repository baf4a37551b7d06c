/**
 * Accounts and companies for code that the phone's processes share with the main API. Those processes
 * may not read the three collections, only views that hold a few harmless fields. Never write through these.
 */
import mongoose, { type Model, Schema } from "mongoose";
import { settings } from "../platform/settings.ts";
import { Companies, type Company } from "./workforce/companies.ts";
import type { COMPANY_VIEW_FIELDS, RTI_VIEW_FIELDS, USER_VIEW_FIELDS } from "./mobileViews.ts";
import { type TeamMember, Teams } from "./accounts/teams.ts";
import { type User, Users } from "./accounts/users.ts";

export type CompanyView = Pick<Company, (typeof COMPANY_VIEW_FIELDS)[number]> & {
  rtiSettings?: Pick<NonNullable<Company["rtiSettings"]>, (typeof RTI_VIEW_FIELDS)[number]>;
};
export type UserView = Pick<User, (typeof USER_VIEW_FIELDS)[number]>;
/** The view adds the linked employee's names, which the collection doesn't hold. */
export type TeamMemberView = Pick<TeamMember, "agentId" | "employeeId" | "status"> & {
  firstName?: string;
  lastName?: string;
};

const id = Schema.Types.ObjectId;

/** Only the id fields are declared, so that filters cast as they do for the collections. */
function viewModel<T>(name: string, collection: string, ids: Record<string, typeof id>): Model<T> {
  const schema = new Schema(ids, { collection, strict: false, versionKey: false });
  return mongoose.model(name, schema) as unknown as Model<T>;
}

const MobileViewCompany = viewModel<CompanyView>("MobileViewCompany", "mobile_v_companies", {
  agentId: id,
  teamID: id,
});
const MobileViewUser = viewModel<UserView>("MobileViewUser", "mobile_v_users", {});
const MobileViewTeam = viewModel<TeamMemberView>("MobileViewTeam", "mobile_v_teams", {
  agentId: id,
  employeeId: id,
});

/** Types a collection's model as its view. */
function asView<T>(collection: unknown): Model<T> {
  return collection as Model<T>;
}

export function onMobileProcess(): boolean {
  return settings().QV_MOBILE_PROCESS === "1";
}

export function companyReadModel(): Model<CompanyView> {
  return onMobileProcess() ? MobileViewCompany : asView(Companies);
}

export function userReadModel(): Model<UserView> {
  return onMobileProcess() ? MobileViewUser : asView(Users);
}

export function teamReadModel(): Model<TeamMemberView> {
  return onMobileProcess() ? MobileViewTeam : asView(Teams);
}

/** `/requests`: the desktop's inbox of what employees and employers send from the phone app. */
import { requestsApi } from "@quorvex/contracts/api/requests";
import type { Route } from "@quorvex/contracts/api/route";
import type { Types } from "mongoose";
import { type Caller, getUserType } from "../../../core/access/companyAccess.ts";
import { callerId } from "../../../core/access/signedInRequest.ts";
import { fullName } from "../../../core/audit/actor.ts";
import {
  featureRouter,
  type RouteData,
  type RouteRequest,
} from "../../../platform/requests/routes.ts";
import { ServiceRequests } from "../../../records/phone/serviceRequests.ts";
import { Companies } from "../../../records/workforce/companies.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { PhoneError, type PhoneRefusal } from "../../services/phoneError.ts";
import { labelsOf, statusGroupFilter } from "../../services/requests/clientRequests.ts";
import { addMessage } from "../../services/requests/messages.ts";
import { companyNamesIn } from "../../services/requests/names.ts";
import {
  desktopScope,
  findRequest,
  markRead,
  type RequestScope,
} from "../../services/requests/scope.ts";
import { applyResult, transition } from "../../services/requests/transition.ts";
import { staffView } from "../../services/requests/views.ts";
import { dataHandler, failWith, type OnUnexpected } from "../phoneHandler.ts";
import { listRequests } from "./requestList.ts";

const USER_NOT_FOUND: PhoneRefusal = [
  404,
  "USER_NOT_FOUND",
  "Kullanıcı bulunamadı. / User not found.",
];
const NOT_FOUND: PhoneRefusal = [404, "NOT_FOUND", "Bulunamadı. / Not found."];

/** The answer carries the failure's own code when it has one, but never its message. */
const unexpected: OnUnexpected = (res, error, name) => {
  const code =
    error instanceof Error && "code" in error && typeof error.code === "string"
      ? error.code
      : "SERVER_ERROR";
  return failWith([500, code, "Sunucu hatası. / Server error."])(res, error, name);
};

interface Staff {
  caller: Caller;
  userId: Types.ObjectId;
  scope: RequestScope;
}

/** Resolved on every call, so that a company's reassignment takes effect at once. */
async function resolveScope(callerUserId: string): Promise<Staff> {
  const caller = await getUserType(callerUserId);
  if (!caller) throw new PhoneError(USER_NOT_FOUND);
  const { user, userType } = caller;
  const userId = user._id;
  const companyIds = userType === "team" ? await Companies.distinct("_id", { teamID: userId }) : [];
  return { caller, userId, scope: desktopScope({ userType, userId, companyIds }) };
}

/** The client sees this name, so it is never an e-mail address. A team member's is on their employee record. */
async function displayName({ user, userType }: Caller): Promise<string> {
  const name =
    userType === "team"
      ? fullName(await Employees.findById(user.employeeId).select("firstName lastName").lean())
      : fullName(user) || user.agentName?.trim();
  return name || "Payroll team";
}

export const requestRoutes = featureRouter("/requests");

function serve<R extends Route>(
  route: R,
  respond: (staff: Staff, req: RouteRequest<R>) => Promise<RouteData<R>>,
): void {
  const withScope = async (req: RouteRequest<R>) => respond(await resolveScope(callerId(req)), req);
  requestRoutes.serve(route, dataHandler<R>("requests", withScope, unexpected));
}

serve(requestsApi.list, ({ scope, userId }, { query }) => listRequests(scope, query, userId));

serve(requestsApi.counts, async ({ scope, userId }) => {
  const count = (filter: RequestScope) =>
    ServiceRequests.countDocuments({ ...scope, ...statusGroupFilter("open"), ...filter });
  const [open, mine, unassigned] = await Promise.all([
    count({}),
    count({ assignedTo: userId }),
    count({ assignedTo: null }),
  ]);
  return { open, mine, unassigned };
});

serve(requestsApi.get, async ({ scope }, { params }) => {
  const request = await findRequest(params.id, scope, NOT_FOUND);
  const [read, labels, companyNameOf] = await Promise.all([
    markRead(request, "staffReadAt"),
    labelsOf(request),
    companyNamesIn([request]),
  ]);
  return { request: { ...staffView(read), ...labels, companyName: companyNameOf(request) } };
});

serve(requestsApi.reply, async ({ scope, userId, caller }, { params, body }) =>
  addMessage({
    requestId: params.id,
    scope,
    authorKind: "staff",
    authorId: userId,
    authorName: await displayName(caller),
    text: body.text,
    clientId: body.clientId,
  }),
);

serve(
  requestsApi.update,
  async ({ scope, userId }, { params, body: { status, assignedTo, resolution } }) => ({
    request: await transition({
      requestId: params.id,
      scope,
      by: userId,
      to: status,
      assignedTo,
      resolution,
    }),
  }),
);

serve(requestsApi.applyResult, async ({ scope, userId }, { params, body }) => ({
  request: await applyResult({ requestId: params.id, scope, by: userId, resolution: body }),
}));

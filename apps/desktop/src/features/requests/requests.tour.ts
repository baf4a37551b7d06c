import { addCompany, addEmployee } from "@quorvex/demo";
import { ServiceRequests } from "@quorvex/server/records/phone/serviceRequests";
import { personOf } from "../../../test/accounts.ts";
import { inDatabase } from "../../../test/database.ts";
import type { Desktop } from "../../../test/desktop.ts";
import { STARTER } from "../../../test/requests.ts";
import type { Stop } from "../../../test/stop.ts";
import type { ClientWindow } from "../../../test/window.ts";
import { texts } from "./texts.ts";

const route = "/requests";
const QUERY_SUBJECT = "Saturday overtime is missing";

/** Stored directly, because the tour runs without the phone's servers. */
async function addRequests(desktop: Desktop) {
  const { api } = await desktop.session();
  const client = await addCompany(api, { companyName: "Meanwood Café Ltd", payeReference2: "MC9" });
  const { companyId } = client;
  const employeeId = await addEmployee(client, personOf(41, { firstName: "Sam", lastName: "Kay" }));
  const company = await api.call<{ data: { agentId: string | { _id: string } } }>(
    "GET",
    `/companies/${companyId}`,
  );
  const { agentId } = company.data;
  const owner = { companyId, agentId: typeof agentId === "string" ? agentId : agentId._id };
  const requests = [
    { source: "employer", kind: "starter", payload: STARTER },
    {
      source: "employee",
      kind: "details_change",
      employeeId,
      status: "in_progress",
      payload: { fields: { address: STARTER.address, phone: "07700 900123" } },
    },
    {
      source: "employee",
      kind: "payslip_query",
      employeeId,
      subject: QUERY_SUBJECT,
      category: "overtime",
      payload: {
        category: "overtime",
        message: "I worked on the 10th, but it isn't on my payslip.",
      },
      thread: [
        { authorKind: "staff", authorName: "Grace Hill", text: "How many hours was it, Sam?" },
        { authorKind: "client", text: "Six, from 8 until 2." },
      ],
    },
  ];
  await inDatabase(desktop.system, () =>
    ServiceRequests.insertMany(
      requests.map((request, index) => ({ ...owner, ...request, ref: `RQ-2610-900${index}` })),
    ),
  );
}

const openRequest = (app: ClientWindow, title: string) =>
  app.page.getByRole("listitem").getByRole("button", { name: title }).click();

export const stops: Stop[] = [
  { name: "empty", route, as: "newAgent" },
  { name: "list", route, prepare: addRequests },
  { name: "thread", route, prepare: addRequests, act: (app) => openRequest(app, QUERY_SUBJECT) },
  {
    name: "starter",
    route,
    prepare: addRequests,
    act: (app, language) => openRequest(app, texts[language]("requests.kind.starter")),
  },
  {
    name: "details-change",
    route,
    prepare: addRequests,
    act: (app, language) => openRequest(app, texts[language]("requests.kind.details_change")),
  },
  {
    name: "resolve",
    route,
    prepare: addRequests,
    async act(app, language) {
      await openRequest(app, QUERY_SUBJECT);
      await app.button(texts[language]("requests.move.resolved")).click();
    },
  },
];

import { addCompany } from "@quorvex/demo";
import { addFile, addFolder } from "../../../test/companyFiles.ts";
import type { Desktop } from "../../../test/desktop.ts";
import type { Stop } from "../../../test/stop.ts";
import type { ClientWindow } from "../../../test/window.ts";
import type { Language } from "../../shared/i18n/dictionary.ts";
import { texts } from "./texts.ts";

const route = "/company-details/:companyId";
const OWNER_EMAIL = "ruth@calder.example";

async function addClient(desktop: Desktop) {
  const { api } = await desktop.session();
  const client = await addCompany(api, {
    companyName: "Calder Valley Dairy Ltd",
    payeReference2: "CV100",
    companyNo: "08123456",
    establishmentDate: "2012-06-18",
    companyEmail: OWNER_EMAIL,
    companyTelephone: "01422 555 010",
    companyWebsites: "calder.example",
  });
  await addCompany(api, {
    companyName: "Calder Farm Shop Ltd",
    payeReference2: "CV101",
    companyEmail: OWNER_EMAIL,
  });
  await addFolder(client, "HMRC letters");
  await addFile(client, "Letter of engagement.pdf", { mime: "application/pdf" });
  await addFile(client, "Hours October.csv", { mime: "text/csv" });
  const access = `/mobile-access/companies/${client.companyId}`;
  await api.call("PUT", `${access}/settings`, { employerApp: true });
  await api.call("POST", `${access}/contacts/invite`, {
    email: "books@calder.example",
    role: "viewer",
    permissions: ["view.payments", "act.hours"],
  });
  return { params: { companyId: client.companyId } };
}

async function addDeactivated(desktop: Desktop) {
  const { api } = await desktop.session();
  const details = { companyName: "Aire Printing Ltd", payeReference2: "AP100" };
  const { companyId } = await addCompany(api, details);
  await api.call("PUT", `/companies/${companyId}/status`, { status: "inactive" });
  return { params: { companyId } };
}

const openTab = (tab: "payHistory" | "hmrc" | "phone") => (app: ClientWindow, language: Language) =>
  app.page.getByRole("tab", { name: texts[language](`companyDetails.tabs.${tab}`) }).click();

export const stops: Stop[] = [
  { name: "overview", route, prepare: addClient },
  {
    name: "edit",
    route,
    as: "member",
    act: (app) => app.button(/Canal Road/u).click(),
  },
  {
    name: "deactivate",
    route,
    act: (app, language) =>
      app.button(texts[language]("companyDetails.companyStatus.inactive")).click(),
  },
  { name: "deactivated", route, prepare: addDeactivated },
  { name: "pay-history", route, act: openTab("payHistory") },
  {
    name: "hmrc",
    route,
    async act(app, language) {
      await openTab("hmrc")(app, language);
      await app.button(texts[language]("hmrcPayments.breakdownOf", { month: 2 })).click();
    },
  },
  { name: "hmrc-empty", route, prepare: addClient, act: openTab("hmrc") },
  { name: "phone", route, prepare: addClient, act: openTab("phone") },
  { name: "phone-member", route, as: "member", act: openTab("phone") },
  {
    name: "invite-related",
    route,
    prepare: addClient,
    async act(app, language) {
      const t = texts[language];
      await openTab("phone")(app, language);
      await app.button(t("mobileAccess.contact.inviteTitle")).click();
      await app.enter({ [t("mobileAccess.contact.ownerEmail")]: OWNER_EMAIL });
      await app.button(t("mobileAccess.contact.send")).click();
      await app.page.getByRole("checkbox").waitFor();
    },
  },
];

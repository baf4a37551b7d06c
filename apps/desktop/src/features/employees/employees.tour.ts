import { addCompany } from "@quorvex/demo";
import type { Desktop } from "../../../test/desktop.ts";
import { companyWith } from "../../../test/payRun.ts";
import type { Stop } from "../../../test/stop.ts";
import { texts } from "./texts.ts";

const route = "/employees/:companyId";

const pick =
  (name: string, action: "markLeaver" | "cancelLeaver" | "remove"): Stop["act"] =>
  async (app, language) => {
    const t = texts[language];
    await app.button(t("employees.actions.of", { name })).click();
    await app.page.getByRole("menuitem", { name: t(`employees.actions.${action}`) }).click();
  };

async function unpaidPeople(desktop: Desktop) {
  const { bureau, companyId, ids } = await companyWith(desktop, [
    { firstName: "Ivy", lastName: "Stone", starter: { source: "none" }, dateStarted: "2026-10-01" },
    { firstName: "Leo", lastName: "Marsh" },
  ]);
  await bureau.call("PUT", `/employees/${ids[1]}/mark-leaver`, { dateOfLeaving: "2026-10-30" });
  return { params: { companyId } };
}

export const stops: Stop[] = [
  { name: "list", route },
  {
    name: "empty",
    route,
    async prepare(desktop) {
      const company = { companyName: "Empty Desk Ltd", payeReference2: "ED27" };
      const { companyId } = await addCompany((await desktop.session()).api, company);
      return { params: { companyId } };
    },
  },
  { name: "leaver", route, act: pick("Amara Okafor", "markLeaver") },
  { name: "cancel-leaver", route, prepare: unpaidPeople, act: pick("Leo Marsh", "cancelLeaver") },
  { name: "remove", route, prepare: unpaidPeople, act: pick("Ivy Stone", "remove") },
];

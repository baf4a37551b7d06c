/*
 * Lists the states of the EPS page that a tour visits, and sets up the demo companies that some of
 * them need. A stop's preparation creates data through the API and returns the company id for the
 * route; its action then works the page by its visible texts in the current language. Actions end
 * by waiting for the text that marks the wanted state.
 */
import { addCompany } from "@quorvex/demo";
import type { Desktop } from "../../../test/desktop.ts";
import type { Stop } from "../../../test/stop.ts";
import { formatTaxYear } from "../../shared/formats/taxYears.ts";
import { texts as payrollTexts } from "../payroll/texts.ts";
import { texts } from "./texts.ts";

async function withReadyEps(desktop: Desktop) {
  const { api } = await desktop.session();
  const { companyId } = await addCompany(api, {
    companyName: "Wharfe Print Ltd",
    payeReference2: "WP1",
  });
  // Months 1 to 6 are declared as without payment, and the EPS itself is for month 7.
  const request = {
    taxYearStart: 2026,
    taxMonth: 7,
    empAllce: "yes",
    noPayment: { fromMonth: 1, toMonth: 6 },
  };
  await api.call("POST", `/eps/company/${companyId}`, request);
  return { params: { companyId } };
}

/** An EPS for a month that HMRC closed before there was statutory pay to recover. */
export async function withClosedMonth(desktop: Desktop, companyName = "Calder Joinery Ltd") {
  const { api } = await desktop.session();
  const { companyId } = await addCompany(api, { companyName, payeReference2: "CJ1" });
  const path = `/eps/company/${companyId}`;
  const request = { taxYearStart: 2026, taxMonth: 5, empAllce: "yes" };
  // The EPS is created before the statutory pay is entered, and its id is kept for the second
  // check.
  const { data } = await api.call<{ data: { _id: string } }>("POST", path, request);
  const broughtForward = { paid: { smp: 1200 }, payBill: 0, eaClaimed: false, levyReported: false };
  await api.call("PUT", `${path}/settings`, { epsBroughtForward: { 2026: broughtForward } });
  // Has to come last: it checks the existing EPS again, now with 1,200 of statutory pay brought
  // forward.
  await api.call("POST", `${path}/${data._id}/revalidate`);
  return { params: { companyId } };
}

export const stops: Stop[] = [
  { name: "new", route: "/eps/:companyId" },
  { name: "ready", route: "/eps/:companyId", prepare: withReadyEps },
  {
    name: "closed month",
    route: "/eps/:companyId",
    // Passes the desktop alone, so that the company name keeps its default.
    prepare: (desktop) => withClosedMonth(desktop),
  },
  {
    name: "state aid",
    route: "/eps/:companyId",
    act: async (app, language) => {
      const t = texts[language];
      // The year comes first, because sectors are asked for in 2025 but not in 2026. Claiming
      // without choosing one then brings up the error.
      await app.choose(payrollTexts[language]("payroll.runs.taxYear"), formatTaxYear(2025));
      await app.choose(t("eps.form.empAllce"), t("eps.form.claim"));
      await app.page.getByText(t("eps.errors.EPS_STATE_AID_MISSING")).waitFor();
    },
  },
  {
    name: "settings",
    route: "/eps/:companyId",
    act: async (app, language) => {
      const t = texts[language];
      await app.page.getByRole("tab", { name: t("eps.settings.title") }).click();
      // Ticks the relief without saving, which is what the awaited hint is about.
      await app.page.getByText(t("eps.settings.ser", { taxYear: formatTaxYear(2026) })).click();
      await app.page.getByText(t("eps.settings.serNotSaved")).waitFor();
    },
  },
];

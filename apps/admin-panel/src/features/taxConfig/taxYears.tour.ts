/*
 * Describes the stops of a tour through the tax year pages. Each stop names a route, prepares its
 * data through the admin API and then acts on the page. The preparing functions return the id of
 * the document to show, either a fresh draft or the active year.
 */
import type { TaxYearView } from "@quorvex/contracts/api/admin/taxYears";
import type { Panel } from "../../../test/panel.ts";
import type { Stop } from "../../../test/stop.ts";

/** A draft with a mistyped threshold. */
async function prepare({ admins }: Panel) {
  const years = { sourceYear: "27-28", newYear: "28-29" };
  const { id, nic } = (await admins.call("POST", "/tax-years/clone", years)) as TaxYearView;
  // Spreading `nic` keeps its other entries, but `employee` is replaced whole, so both its figures
  // are given. The threshold of 125,700 lies above the upper limit of 50,270.
  await admins.call("PUT", `/tax-years/${id}`, {
    nic: { ...nic, employee: { primaryThreshold: 125_700, upperEarningsLimit: 50_270 } },
    effectiveFrom: "2028-04-06",
  });
  return { id };
}

const editorTab = (name: string, label: string): Stop => ({
  name,
  route: "/tax-years/:id",
  prepare,
  act: ({ page }) => page.getByRole("tab", { name: label }).click(),
});

/** The active document of a year with provisional figures. */
async function findActive({ admins }: Panel) {
  const path = "/tax-years?status=active&taxYear=27-28";
  const [active] = (await admins.call("GET", path)) as TaxYearView[];
  return { id: active?.id ?? "" };
}

export const stops: Stop[] = [
  { name: "list", route: "/tax-years", prepare, act: (tab) => tab.button("New tax year").click() },
  editorTab("tax", "Income Tax"),
  editorTab("nic", "NIC"),
  editorTab("rti", "RTI / FPS"),
  {
    name: "save",
    route: "/tax-years/:id",
    prepare: findActive,
    async act(tab) {
      // Both tabs are edited before the one Save, so the first edit has to survive the change of
      // tab.
      await tab.page.getByRole("tab", { name: "Statutory Pay" }).click();
      await tab.enter({ "Weekly Standard Rate": "1943.2" });
      await tab.page.getByRole("tab", { name: "RTI / FPS" }).click();
      await tab.enter({ "RTI Namespace Version": "1" });
      await tab.button("Save").click();
      await tab.sees("The RTI versions will be put right");
    },
  },
  {
    name: "publish",
    route: "/tax-years/:id",
    prepare,
    // Ends at this click and confirms nothing.
    act: (tab) => tab.button("Publish…").click(),
  },
];

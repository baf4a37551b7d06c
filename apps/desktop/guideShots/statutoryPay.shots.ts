import { texts } from "../src/features/statutoryForms/texts.ts";
import type { StatutoryKind } from "../src/features/statutoryForms/StatutoryPayInfoDialog.tsx";
import type { ClientWindow } from "../test/window.ts";
import { type GuideShot, takeShots } from "./takeShots.ts";

const route = "/employee/:employeeId";
const FORTNIGHT = { "First day": "02/11/2026", "Last day": "15/11/2026" };
const BABY_DUE = { "Date the baby is due": "30/10/2026" };
const openMenu = (app: ClientWindow) => app.button("Statutory pay").click();
const card = (app: ClientWindow, kind: StatutoryKind) => app.button(texts.en(`names.${kind}`));

const sickPayIn = (app: ClientWindow) => app.page.getByText(/^SSP for this absence: £/u);

async function openForm(app: ClientWindow, kind: StatutoryKind): Promise<void> {
  await openMenu(app);
  await card(app, kind).click();
}

/** The card in the menu, the filled form, and the information window. Nothing is saved. */
function shotsOf(kind: StatutoryKind, form: Pick<GuideShot, "act" | "marks">): GuideShot[] {
  return [
    { name: `sta-menu-${kind}`, route, act: openMenu, marks: (app) => [card(app, kind)] },
    {
      name: `sta-${kind}-1`,
      route,
      height: 900,
      marks: form.marks,
      async act(app, ...rest) {
        await openForm(app, kind);
        await form.act?.(app, ...rest);
      },
    },
    {
      name: `info-${kind}`,
      route,
      async act(app) {
        await openForm(app, kind);
        await app.button("How it works").click();
      },
    },
  ];
}

function leaveShots(kind: StatutoryKind, values: Record<string, string>, marked: string[]) {
  return shotsOf(kind, {
    act: (app) => app.enter(values),
    marks: (app) => marked.map((label) => app.field(label)),
  });
}

const leaveMarks = (hmrcDate: string) => ["First day", "Weeks", hmrcDate];

takeShots([
  {
    name: "emp-open-profile",
    route: "/employees/:companyId",
    height: 680,
    act: (app) =>
      app
        .button(/^Actions for/u)
        .first()
        .click(),
    marks: ({ page }) => [page.getByRole("menuitem", { name: "View profile" })],
  },
  ...shotsOf("ssp", {
    async act(app) {
      await app.enter({ "First day sick": "12/10/2026", "Last day sick": "16/10/2026" });
      await sickPayIn(app).waitFor();
    },
    marks: (app) => [
      app.page.getByRole("group", { name: /^Qualifying days: /u }),
      app.field("First day sick"),
      app.field("Pay during the absence"),
      sickPayIn(app),
    ],
  }),
  ...leaveShots("smp", { "Date the baby is due": "20/11/2026", "First day of SMP": "02/11/2026" }, [
    "First day of SMP",
    "Weeks of pay",
    "Date the baby is due",
  ]),
  ...leaveShots("spp", { ...FORTNIGHT, ...BABY_DUE }, leaveMarks("Date the baby is due")),
  ...leaveShots(
    "sap",
    { "First day": "02/11/2026", "Last day": "01/08/2027", "Date of the match": "05/10/2026" },
    leaveMarks("Date of the match"),
  ),
  ...leaveShots(
    "shpp",
    {
      ...FORTNIGHT,
      "Date the baby is due": "14/08/2026",
      "First name": "Sam",
      "Last name": "Walker",
    },
    [...leaveMarks("Date the baby is due"), "Last name"],
  ),
  ...leaveShots(
    "spbp",
    { ...FORTNIGHT, "Date of the child's death": "20/10/2026" },
    leaveMarks("Date of the child's death"),
  ),
  ...leaveShots(
    "sncp",
    { ...FORTNIGHT, "Date neonatal care began": "01/10/2026" },
    leaveMarks("Date neonatal care began"),
  ),
]);

import { payFacts } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { asSent } from "../../../../test/wizardPayments.ts";
import { opened } from "../run/runState.ts";
import { texts } from "../texts.ts";
import { notesOf } from "./notes.ts";

const REFUND = { employee: 126.84, employer: 0, from: "2026-10-28", to: "2026-11-01" };

test.each([
  ["2026-10-28", "from 28/10/2026 to 01/11/2026", false],
  ["2026-10-30", "from 30/10/2026 to 01/11/2026", false],
  ["2026-11-02", "from 28/10/2026 to 01/11/2026", true],
])("on %s, an NI refund is to be dated %s", (today, dates, isLate) => {
  const [candidate] = opened([asSent(payFacts())], "2026-11-27").candidates;
  const notes = notesOf(
    { ...candidate!, flags: { niRefundDue: REFUND } as never },
    today,
    texts.en,
  );
  const why = notes.at(-1)?.why;
  expect(why).toContain(dates);
  expect(why?.includes("choose “H – Correction to an earlier submission”")).toBe(isLate);
});

/**
 * Every payslip of a story with what the wizard said of it, as text in which nothing changes from run to run. Two such
 * files show what a change of the rules or the warnings does. Each line names its seed, person and day, so that a line
 * of a diff can be read alone.
 */
import type { Payslip } from "./judgement.ts";
import type { Event } from "./story.ts";

interface Sentence {
  name: string;
  text: string;
}

/** What the wizard said before the clerk changed anything, and in the review before sending. */
export interface Said {
  details: readonly Sentence[];
  review: readonly Sentence[];
}

const pounds = (pence: number) => (pence / 100).toFixed(2);

function figuresOf({
  gross,
  holidayPay,
  sickPay,
  leavePay,
  tax,
  ni,
  employerNi,
  loan,
  ...more
}: Payslip) {
  const { extras, periodsCovered, hasTypedPay } = more;
  const amounts = {
    ...extras,
    "holiday pay": holidayPay,
    "sick pay": sickPay,
    "leave pay": leavePay,
    loan,
  };
  const named = Object.entries(amounts).flatMap(([name, pence]) =>
    pence ? [`${name} ${pounds(pence)}`] : [],
  );
  return [
    pounds(gross),
    ...named,
    `tax ${pounds(tax)}`,
    `NI ${pounds(ni)}`,
    `employer's NI ${pounds(employerNi)}`,
    ...(periodsCovered > 1 ? [`${periodsCovered} periods`] : []),
    ...(hasTypedPay ? ["typed"] : []),
  ].join(", ");
}

export function openRecord(seed: number, employer: string) {
  const lines: { who: number; text: string }[] = [];
  const write = (who: number, day: string, text: string) =>
    lines.push({ who, text: `${seed}/${who < 0 ? "all" : who} ${day} ${text}` });

  lines.push({ who: -1, text: `${seed}/all employer: ${employer}` });
  return {
    event(event: Event): void {
      if (event.kind === "yearEnd" || (event.kind === "payday" && event.fate === "accepted"))
        return;
      const { day, kind, ...rest } = event;
      const who = "who" in event ? event.who : -1;
      write(who, day, `${kind} ${JSON.stringify({ ...rest, who: undefined })}`);
    },

    payslip(payday: string, payslip: Payslip, { details, review }: Said): void {
      const { who } = payslip;
      const last = new Set(review.map(({ text }) => text));
      for (const { name, text } of details) {
        if (!last.has(text)) write(who, payday, `  first ${name}: ${text}`);
      }
      write(who, payday, `PAID ${figuresOf(payslip)}`);
      for (const { name, text } of review) write(who, payday, `  review ${name}: ${text}`);
    },

    refused: (payday: string, who: number, code: string) => write(who, payday, `REFUSED ${code}`),

    /** Person by person. */
    text: () =>
      lines
        .toSorted((a, b) => a.who - b.who)
        .map(({ text }) => `${text}\n`)
        .join(""),
  };
}

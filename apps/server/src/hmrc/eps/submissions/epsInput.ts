/** Parses the employer's choices from a request. Invalid values are passed on for validation to refuse. */
import type { EpsInput } from "@quorvex/contracts/eps";
import { STATE_AID_SECTORS } from "@quorvex/rules/rti/stateAid";

type Sent = Readonly<Record<string, unknown>>;

const NUMBER = /^\s*-?\d+(?:\.\d+)?\s*$/u;

function numberOf(value: unknown): number {
  if (typeof value === "number") return value;
  return typeof value === "string" && NUMBER.test(value) ? Number(value) : Number.NaN;
}

function objectOf(value: unknown): Sent | null {
  return typeof value === "object" && value !== null ? (value as Sent) : null;
}

function cisOf(value: unknown): EpsInput["cisSuffered"] {
  if (value === undefined || value === null || value === "") return undefined;
  return typeof value === "number" || typeof value === "string" ? value : Number.NaN;
}

function finalOf(sent: Sent | null): EpsInput["final"] {
  const [forYear, schemeCeased] = [sent?.["forYear"] === true, sent?.["schemeCeased"] === true];
  if (!forYear && !schemeCeased) return undefined;
  const date = sent?.["dateCeased"];
  return { forYear, schemeCeased, dateCeased: typeof date === "string" ? date.slice(0, 10) : "" };
}

export function cleanInput(body: unknown): EpsInput {
  const sent = objectOf(body) ?? {};
  const noPayment = objectOf(sent["noPayment"]);
  const inactivity = objectOf(sent["inactivity"]);
  const deMinimis = objectOf(sent["deMinimis"]);
  const { empAllce } = sent;
  const cisSuffered = cisOf(sent["cisSuffered"]);
  const final = finalOf(objectOf(sent["final"]));
  return {
    taxYearStart: numberOf(sent["taxYearStart"]),
    taxMonth: numberOf(sent["taxMonth"]),
    ...(noPayment && {
      noPayment: {
        fromMonth: numberOf(noPayment["fromMonth"]),
        toMonth: numberOf(noPayment["toMonth"]),
      },
    }),
    ...(inactivity && { inactivity: { months: numberOf(inactivity["months"]) } }),
    ...((empAllce === "yes" || empAllce === "no") && { empAllce }),
    ...(deMinimis && {
      deMinimis: Object.fromEntries(
        STATE_AID_SECTORS.filter((sector) => deMinimis[sector] === true).map((sector) => [
          sector,
          true,
        ]),
      ),
    }),
    ...(cisSuffered !== undefined && { cisSuffered }),
    ...(sent["includeAccount"] === true && { includeAccount: true }),
    ...(final && { final }),
  };
}

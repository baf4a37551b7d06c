import { formatDate } from "../../../shared/formats/dates.ts";
import type { T } from "../texts.ts";
import type { StarterValue } from "./starterValue.ts";

function details(value: StarterValue, t: T): (string | false | null)[] {
  const { source, opening, pensionBasis, seconded } = value;
  if (source === "checklist") return [value.declaration];
  if (source === "p45") return [value.p45.taxCode];
  if (source === "pension") {
    return [pensionBasis && t(`starterInfo.pension.basesShort.${pensionBasis}`)];
  }
  if (source === "seconded" && seconded.stay) {
    const stay = t(`starterInfo.seconded.staysShort.${seconded.stay}`);
    return [stay, seconded.eea && t("starterInfo.seconded.eeaShort")];
  }
  if (source !== "existing" || !opening) return [];
  const lastPayday = opening.lastPayDate && ` (${formatDate(opening.lastPayDate)})`;
  return [t("starterInfo.opening.tag") + lastPayday];
}

/** One line, such as "Starter checklist · A". */
export function starterSummary(
  value: StarterValue,
  offPayroll: boolean,
  t: T,
  pensionPayee = false,
): string {
  if (value.source === "") return t("starterInfo.notChosen");
  return [
    t(`starterInfo.sources.${value.source}`),
    ...details(value, t),
    offPayroll && t("starterInfo.offPayrollTag"),
    pensionPayee && t("starterInfo.pension.payeeTag"),
  ]
    .filter(Boolean)
    .join(" · ");
}

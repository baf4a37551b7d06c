/** What a timeline card says under its title, by the family of the action. */
import type { LogRow } from "@quorvex/contracts/api/logs";
import type { Fields } from "@quorvex/contracts/auditLog";
import type { Tone } from "@quorvex/ui/tone.ts";
import { formatMoney } from "../../shared/formats/money.ts";
import { fieldValue, namesOf, textOf } from "./fields.ts";
import { entityName } from "./logTitle.ts";
import type { T } from "./texts.ts";

/**
 * Names past this many are folded into one "+N" entry: seven names show as five and "+2".
 */
const MAX_TARGETS = 5;

/**
 * The finished texts of a card. `cardContent` leaves out facts without a value and repeated chips,
 * so a reader of this type needs no checks of its own.
 */
export interface CardBody {
  heading: string;
  status?: { text: string; tone: Tone };
  facts: { label: string; value: string }[];
  chips: string[];
}

/**
 * What a family offers before clean-up. Facts and chips stay `unknown` because they come straight
 * from `meta`; `cardContent` turns them into text and drops the empty ones, so a branch may list a
 * key that is absent.
 */
type Family = Partial<Pick<CardBody, "heading" | "status">> & {
  facts?: [string, unknown][];
  chips?: unknown[];
};
/**
 * Taken from the parameter of `labelOf`, so a new label is added to that union and nowhere else.
 */
type Label = Parameters<typeof labelOf>[0];

function labelOf(
  key:
    | "gross"
    | "net"
    | "hmrcRef"
    | "taxMonth"
    | "status"
    | "reason"
    | "comment"
    | "mentioned"
    | "sharedWith"
    | "removedFrom"
    | "movedTo"
    | "clonedFrom",
  t: T,
) {
  return t(`teamMemberTimeline.labels.${key}`);
}

function familyOf(action: string, meta: Fields, t: T): Family {
  const [module = "", verb = ""] = action.split(".");
  const fact = (label: Label, value: unknown): [string, unknown] => [labelOf(label, t), value];
  // Numbers are formatted, but 0 becomes "" and its fact disappears. A string passes through as it
  // is.
  const money = (value: unknown) =>
    (typeof value === "number" ? value && formatMoney(value) : value) || "";
  // Just these four actions show totals. Other payroll actions run down to the `moduleName`
  // fallback.
  if (/^payroll\.(?:batch\.created|created|recalculated|finalized)$/u.test(action)) {
    const count = meta["employeeCount"];
    const employees =
      typeof count === "number" ? t("teamMemberTimeline.employeesChip", { count }) : "";
    return {
      chips: [meta["payPeriod"], employees],
      facts: [fact("gross", money(meta["grossTotal"])), fact("net", money(meta["netTotal"]))],
    };
  }
  if (module === "fps" || module === "eps") {
    // Keyed by the whole action, so "eps.accepted" is not found here and gets "info".
    const tones: Partial<Record<string, Tone>> = {
      "fps.accepted": "success",
      "fps.rejected": "danger",
    };
    // A verb without a text is shown itself. Upper case follows the reader's language, since
    // Turkish turns "i" into "İ".
    const status = {
      text: (t.find(`auditValues.status.${verb}`) ?? verb).toLocaleUpperCase(t.language),
      tone: tones[action] ?? "info",
    };
    return {
      heading: textOf(meta["company"]),
      status,
      facts: [fact("hmrcRef", meta["hmrcReference"]), fact("taxMonth", meta["taxMonth"])],
    };
  }
  if (module === "task") {
    // Both ends are needed: with one missing the change is "" and the fact is dropped, rather than
    // showing half an arrow.
    const steps = [meta["previousStatus"], meta["newStatus"]];
    const change = steps.every(Boolean)
      ? steps.map((step) => fieldValue("status", step, t)).join(" → ")
      : "";
    return {
      facts: [
        fact("status", change),
        fact("reason", meta["cancelReason"]),
        fact("comment", meta["textPreview"]),
        fact("mentioned", namesOf(meta["mentionedNames"]).join(", ")),
      ],
    };
  }
  if (module === "document" || module === "folder") {
    const names = namesOf(meta["targetNames"]);
    const shown = [
      ...names.slice(0, MAX_TARGETS),
      ...(names.length > MAX_TARGETS ? [`+${names.length - MAX_TARGETS}`] : []),
    ];
    // `namesOf` drops a missing title or owner before the join, so no separator is left hanging.
    const source = namesOf([meta["sourceDocTitle"], meta["sourceOwnerName"]]).join(" · ");
    return {
      chips: [module === "document" ? meta["type"] : "", meta["companyName"]],
      facts: [
        fact("sharedWith", shown.join(", ")),
        fact("removedFrom", verb === "unshared" ? meta["targetName"] : ""),
        fact("movedTo", meta["newFolderName"]),
        fact("clonedFrom", source),
      ],
    };
  }
  // Modules without a branch above end here with at most a heading; what follows handles notes
  // alone.
  if (module !== "note") return { heading: textOf(meta["moduleName"]) };
  const type = t(
    meta["noteType"] === "company" ? "teamMemberTimeline.companyNote" : "teamMemberTimeline.note",
  );
  return {
    chips: [
      type,
      meta["companyName"],
      meta["employeeName"],
      meta["reminderEnabled"] === true ? t("teamMemberTimeline.reminder") : "",
    ],
  };
}

export function cardContent(
  { action, entity, meta }: Pick<LogRow, "action" | "entity"> & { meta?: Fields },
  t: T,
): CardBody {
  // `meta` may be absent; an empty object lets each branch read its keys and find nothing.
  const { heading, status, facts = [], chips } = familyOf(action, meta ?? {}, t);
  const name = entityName({ entity }, t);
  // For "module." actions the family's heading wins over the entity's name; elsewhere the name
  // wins and the heading fills in when it is empty. The Set keeps the first of equal chips, as
  // when a company and an employee share a name.
  return {
    heading: (action.startsWith("module.") ? heading || name : name || heading) ?? "",
    status,
    facts: facts
      .map(([label, value]) => ({ label, value: textOf(value) }))
      .filter(({ value }) => value),
    chips: [...new Set(namesOf(chips))],
  };
}

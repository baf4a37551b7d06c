import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { useT } from "../../../shared/i18n/language.tsx";
import { AdviceButtons } from "../parts/AdviceButtons.tsx";
import { firstNames } from "../parts/firstNames.ts";
import type { Dispatch } from "../run/usePayrollRun.ts";
import { texts as employeeTexts } from "../../employeeForms/texts.ts";
import { texts } from "../texts.ts";
import type { ReviewedRow } from "./reviewRun.ts";
import { type WarningLine, warningLines } from "./warningLines.ts";

function Line({ line, dispatch }: { line: WarningLine; dispatch: Dispatch }) {
  const { text, names, isEverybody, details, advised } = line;
  const t = useT(texts);
  const buttons = advised.length > 0 && (
    <div className="mt-1 mb-1.5">
      <AdviceButtons people={advised} dispatch={dispatch} />
    </div>
  );
  if (details.length === 0)
    return (
      <li>
        <span className="font-medium">
          {isEverybody ? t("warnings.everybody") : firstNames(names, t)}
        </span>
        {": "}
        {text}
        {buttons}
      </li>
    );
  return (
    <li>
      {text}
      <ul className="mt-0.5 ml-4 list-disc">
        {details.map(({ id, name, detail }) => (
          <li key={`${id} ${detail}`}>
            <span className="font-medium">{name}</span>: {detail}
          </li>
        ))}
      </ul>
      {buttons}
    </li>
  );
}

interface Props {
  rows: readonly ReviewedRow[];
  dispatch: Dispatch;
  onOpen: (id: string) => void;
  onEditStarter: (id: string) => void;
  onRemove: (ids: readonly string[]) => void;
}

/** Names everybody whose payment should be checked, because the table below may have many pages. */
export function PaymentWarnings({ rows, dispatch, onOpen, onEditStarter, onRemove }: Props) {
  const t = useT(texts);
  const warned = rows.filter(({ warnings = [] }) => warnings.length > 0);
  const tooSoon = warned
    .filter(({ warnings }) => warnings?.some(({ name }) => name === "tooSoon"))
    .map(({ id }) => id);
  if (warned.length === 0) return null;
  const lines = warningLines(rows);
  const starterId = lines.find((line) => line.isAboutStarter)?.firstId;
  const paymentId = lines.find((line) => !line.isAboutStarter)?.firstId;
  return (
    <Banner tone="warning" title={t("warnings.title", { count: warned.length })}>
      <ul className="mt-1 flex flex-col gap-1">
        {lines.map((line) => (
          <Line key={`${line.text} ${line.firstId}`} line={line} dispatch={dispatch} />
        ))}
      </ul>
      <div className="mt-2.5 mb-1 flex flex-wrap gap-2">
        {/* With everybody, the payday is wrong and not the rows. */}
        {tooSoon.length > 0 && tooSoon.length < rows.length && (
          <Button size="sm" onClick={() => onRemove(tooSoon)}>
            {t("warnings.removeTooSoon", { count: tooSoon.length })}
          </Button>
        )}
        {starterId && (
          <Button size="sm" onClick={() => onEditStarter(starterId)}>
            {employeeTexts[t.language]("starterInfo.edit")}
          </Button>
        )}
        {/* On the left, it would look like a part of the last line's advice. */}
        {paymentId && (
          <Button size="sm" className="ml-auto" onClick={() => onOpen(paymentId)}>
            {t(warned.length > 1 ? "refusals.showFirst" : "details.editPayment")}
          </Button>
        )}
      </div>
    </Banner>
  );
}

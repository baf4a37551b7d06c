import { poundsOf } from "@quorvex/rules/money/pounds";
import { Button } from "@quorvex/ui/Button";
import { Draft } from "@quorvex/ui/Draft";
import { MoneyInput } from "@quorvex/ui/NumberInput";
import { useState } from "react";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney, formatPence } from "../../../shared/formats/money.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { StatutoryRecordDialog } from "../../statutoryForms/StatutoryRecordDialog.tsx";
import { PanelSection } from "../parts/PanelSection.tsx";
import type { SectionProps } from "../parts/sectionProps.ts";
import { setExtra } from "../payment/runRow.ts";
import { type T, texts } from "../texts.ts";
import { maternityTopUp, sickTopUp, type TopUpOffer } from "./topUp.ts";

type Kind = "ssp" | "smp";

function offerText(offer: TopUpOffer, kind: Kind, t: T): string {
  if (offer.status === "none") return t(`createPayrollModal.topUp.${kind}None`);
  if (offer.status === "waits") return t("sickness.waits", { date: formatDate(offer.from) });
  const paid = formatPence(offer.paid);
  if (offer.status !== "sum") return t(`createPayrollModal.topUp.${offer.status}`, { paid });
  return t(`createPayrollModal.topUp.${kind}Sum`, {
    paid,
    base: formatPence(offer.base),
    full: formatPence(offer.full),
  });
}

/** The employee's sick pay or maternity pay form, with a company top-up for this payment. */
export function RecordWithTopUp({
  run,
  worked,
  row,
  change,
  kind,
  onClose,
}: SectionProps & { kind: Kind; onClose: () => void }) {
  const t = useT(texts);
  const field = kind === "ssp" ? "sickPay" : "maternity";
  const offer = kind === "ssp" ? sickTopUp(worked) : maternityTopUp(worked, run.paymentDate);
  const full = offer.status === "sum" && offer.full > 0 ? poundsOf(offer.full) : null;
  /** "full" follows the suggestion when the absence changes. */
  const [typed, setTyped] = useState<number | "full" | null>(() =>
    full !== null && row[field] === full ? "full" : row[field] || null,
  );
  const amount = typed === "full" ? full : typed;
  const [used, setUsed] = useState<number | null>(null);

  function takeAmount() {
    change((latest) => setExtra(latest, field, amount));
    setUsed(amount ?? 0);
  }

  return (
    <StatutoryRecordDialog
      employeeId={row.id}
      kind={kind}
      extraRestsOnRecord={Boolean(amount || row[field])}
      extra={
        <Draft
          isChanged={(amount ?? 0) !== (row[field] ?? 0)}
          onTake={takeAmount}
          className="rounded-lg border bg-sunken px-4 py-3 text-sm"
        >
          <PanelSection
            title={t("createPayrollModal.topUp.title")}
            help={t(`createPayrollModal.topUp.${kind}Note`)}
          >
            <p className="text-muted">{offerText(offer, kind, t)}</p>
            <div className="flex flex-wrap items-start gap-2">
              <MoneyInput
                size="sm"
                hideLabel
                className="w-32"
                label={t(`fields.${field}`)}
                value={amount}
                onChange={setTyped}
              />
              {full !== null && (
                <Button size="sm" onClick={() => setTyped("full")}>
                  {t("createPayrollModal.topUp.full")}
                </Button>
              )}
              <Button size="sm" onClick={takeAmount}>
                {t("createPayrollModal.topUp.use")}
              </Button>
              <output className="leading-7 text-success">
                {used !== null && t("createPayrollModal.topUp.done", { amount: formatMoney(used) })}
              </output>
            </div>
          </PanelSection>
        </Draft>
      }
      onChanged={run.refresh}
      onClose={onClose}
    />
  );
}

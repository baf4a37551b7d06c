import type { Day } from "@quorvex/contracts/payPeriod";
import { poundsOf } from "@quorvex/rules/money/pounds";
import { Button } from "@quorvex/ui/Button";
import { MoneyInput } from "@quorvex/ui/NumberInput";
import { useRef, useState } from "react";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney, formatPence } from "../../../shared/formats/money.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { PanelSection } from "../parts/PanelSection.tsx";
import { type RowChange, setExtra } from "../payment/runRow.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import { type T, texts } from "../texts.ts";
import { maternityTopUp, sickTopUp, type TopUpOffer } from "./topUp.ts";

interface Props {
  worked: WorkedRow;
  kind: "ssp" | "smp";
  paymentDate: Day;
  change: (change: RowChange) => void;
}

function offerText(offer: TopUpOffer, kind: Props["kind"], t: T): string {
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

export function TopUp({ worked, kind, paymentDate, change }: Props) {
  const t = useT(texts);
  const box = useRef<HTMLDivElement>(null);
  const field = kind === "ssp" ? "sickPay" : "maternity";
  const [amount, setAmount] = useState(worked.row[field] || null);
  const [used, setUsed] = useState<number | null>(null);
  const offer = kind === "ssp" ? sickTopUp(worked) : maternityTopUp(worked, paymentDate);

  function applyAmount() {
    if (box.current?.querySelector("[data-unreadable]")) return;
    change((row) => setExtra(row, field, amount));
    setUsed(amount ?? 0);
  }

  return (
    <div ref={box} className="rounded-lg border bg-sunken px-4 py-3 text-sm">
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
            onChange={setAmount}
          />
          {offer.status === "sum" && offer.full > 0 && (
            <Button size="sm" onClick={() => setAmount(poundsOf(offer.full))}>
              {t("createPayrollModal.topUp.full")}
            </Button>
          )}
          <Button size="sm" onClick={applyAmount}>
            {t("createPayrollModal.topUp.use")}
          </Button>
          <output className="leading-7 text-success">
            {used !== null && t("createPayrollModal.topUp.done", { amount: formatMoney(used) })}
          </output>
        </div>
      </PanelSection>
    </div>
  );
}

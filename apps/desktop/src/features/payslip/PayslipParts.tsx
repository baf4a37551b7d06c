import { lineName } from "@quorvex/rules/payslip/lineName";
import { amountText, changeText, isAmount } from "@quorvex/rules/payslip/payslipFormats";
import type { PayslipLine } from "@quorvex/rules/payslip/payslipSource";
import type { ReactNode } from "react";
import { NO_VALUE } from "../../shared/formats/money.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

export function MissingField() {
  const t = useT(texts);
  return (
    <span title={t("payslipModal.missing")} className="font-normal text-subtle select-none">
      {NO_VALUE}
    </span>
  );
}

function NotApplicable() {
  const t = useT(texts);
  return (
    <span title={t("payslipModal.notApplicable")} className="cursor-help font-normal text-subtle">
      {NO_VALUE}
    </span>
  );
}

function Money({ amount, signed }: { amount: PayslipLine["amount"]; signed?: boolean }) {
  if (amount === null) return <NotApplicable />;
  if (!isAmount(amount)) return <MissingField />;
  const text = signed ? changeText(amount) : amountText(amount);
  return <span className="whitespace-nowrap">{text}</span>;
}

export function Row({
  label,
  detail,
  children,
}: {
  label: string;
  detail?: string;
  children: ReactNode;
}) {
  return (
    <div className="flex justify-between gap-3 py-1 text-sm">
      <dt className="text-muted">
        {label}
        {detail && <span className="block text-xs">{detail}</span>}
      </dt>
      <dd className="text-right font-semibold wrap-anywhere tabular-nums">{children}</dd>
    </div>
  );
}

export function Block({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section>
      <h3 className="mb-1 border-b pb-1.5 text-xs font-semibold">{title}</h3>
      <dl>{children}</dl>
    </section>
  );
}

export function LinesBlock({
  title,
  lines,
  signed,
}: {
  title: string;
  lines: readonly PayslipLine[];
  signed?: boolean;
}) {
  const { language } = useT(texts);
  return (
    <Block title={title}>
      {[...lines.entries()].map(([position, line]) => (
        <Row key={position} label={lineName(line, language)} detail={line.detail}>
          <Money amount={line.amount} signed={signed} />
        </Row>
      ))}
    </Block>
  );
}

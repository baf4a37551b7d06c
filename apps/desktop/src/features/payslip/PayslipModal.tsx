import { payslipFigures } from "@quorvex/rules/payslip/payslipFigures";
import { amountText, changeText } from "@quorvex/rules/payslip/payslipFormats";
import type { PayslipSource } from "@quorvex/rules/payslip/payslipSource";
import { Button } from "@quorvex/ui/Button";
import { cn } from "@quorvex/ui/cn.ts";
import { Dialog } from "@quorvex/ui/Dialog";
import { Download, Image, ReceiptText } from "lucide-react";
import type { ReactNode } from "react";
import { formatMoney } from "../../shared/formats/money.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { Block, LinesBlock, MissingField, Row } from "./PayslipParts.tsx";
import { texts } from "./texts.ts";
import { usePayslipDownload } from "./usePayslipDownload.ts";

/** `children` stand above the figures. */
type Props = PayslipSource & { onClose: () => void; children?: ReactNode };

export function PayslipModal({ onClose, children, ...source }: Props) {
  const t = useT(texts);
  const { download } = usePayslipDownload();
  const figures = payslipFigures(source, t.language);
  const isAdjusted = figures.adjustments.length > 0;
  const totals = [
    ["grossPay", formatMoney(figures.gross)],
    ["totalDeductions", formatMoney(figures.totalDeductions)],
    ...(isAdjusted ? [["totalAdjustments", changeText(figures.totalAdjustments)] as const] : []),
    ["netPay", formatMoney(figures.net)],
  ] as const;

  return (
    <Dialog
      size="xl"
      icon={ReceiptText}
      title={[t("payslipModal.labels.title"), figures.name].filter(Boolean).join(" · ")}
      description={[figures.employer, figures.period].filter(Boolean).join(" · ")}
      onClose={onClose}
      footer={
        <>
          <span className="mr-auto text-xs text-muted">{t("payslipModal.inPounds")}</span>
          <Button icon={Image} onClick={() => download(source, "jpg")}>
            {t("payslipModal.jpg")}
          </Button>
          <Button variant="primary" icon={Download} onClick={() => download(source, "pdf")}>
            {t("payslipModal.pdf")}
          </Button>
        </>
      }
    >
      {children}
      <div className="grid grid-cols-2 gap-x-7 gap-y-5 lg:grid-cols-4">
        <Block title={t("payslipModal.labels.details")}>
          {figures.details.map(({ label, text }) => (
            <Row key={label} label={t.find(`payslipModal.labels.${label}`) ?? ""}>
              {text || <MissingField />}
            </Row>
          ))}
        </Block>
        <div className="flex flex-col gap-4">
          <LinesBlock title={t("payslipModal.labels.payments")} lines={figures.payments} />
          {figures.hoursPeriod && (
            <p className="text-xs text-muted">
              {t("payslipModal.labels.hoursPeriod", { period: figures.hoursPeriod })}
            </p>
          )}
          <LinesBlock
            title={t("payslipModal.labels.paidByEmployer")}
            lines={figures.employerLines}
          />
        </div>
        <div className="flex flex-col gap-4">
          <LinesBlock title={t("payslipModal.labels.deductions")} lines={figures.deductions} />
          {figures.adjustments.length > 0 && (
            <LinesBlock
              title={t("payslipModal.labels.adjustments")}
              lines={figures.adjustments}
              signed
            />
          )}
          {figures.dednsFromNetPay > 0 && (
            <p className="text-xs text-muted">
              {t("payslipModal.labels.dednsFromNetPay", {
                amount: amountText(figures.dednsFromNetPay),
              })}
            </p>
          )}
        </div>
        <LinesBlock title={t("payslipModal.labels.yearToDate")} lines={figures.yearToDate} />
      </div>
      <dl className={cn("grid gap-3", isAdjusted ? "grid-cols-4" : "grid-cols-3")}>
        {totals.map(([label, amount]) => (
          <div
            key={label}
            className={cn(
              "rounded-lg px-4 py-3",
              label === "netPay" ? "bg-accent-soft" : "bg-sunken",
            )}
          >
            <dt className="text-xs text-muted">{t(`payslipModal.labels.${label}`)}</dt>
            <dd className="text-xl font-semibold tabular-nums">{amount}</dd>
          </div>
        ))}
      </dl>
    </Dialog>
  );
}

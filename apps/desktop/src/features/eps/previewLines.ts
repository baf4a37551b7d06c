import type { EpsPreview } from "@quorvex/contracts/api/eps";
import type { EpsDates } from "@quorvex/contracts/eps";
import { SMALL_EMPLOYER_MAX_NICS } from "@quorvex/rules/rti/statutoryRecovery";
import { formatDate } from "../../shared/formats/dates.ts";
import { formatMoney } from "../../shared/formats/money.ts";
import type { T } from "./texts.ts";

const rangeText = (dates: EpsDates | undefined) =>
  dates && `${formatDate(dates.from)} – ${formatDate(dates.to)}`;
const moneyIf = (amount: number | string | undefined) =>
  typeof amount === "number" ? formatMoney(amount) : amount;

const percent = (share: number) => String(Math.round(share * 1000) / 10);

/** For an employer who may be a small one, but hasn't declared it: "" if there is nothing to say. */
export function reliefReminder({ content, figures }: EpsPreview, t: T): string {
  if (!figures || figures.ser || figures.prevYearNics > SMALL_EMPLOYER_MAX_NICS) return "";
  const recovered = Object.values(content?.recoverable?.recovered ?? {});
  if (!recovered.some((amount) => amount > 0)) return "";
  const { standard, ser, compensation } = figures.rates;
  return t("eps.preview.serMissing", {
    standard: percent(standard),
    small: percent(ser + compensation),
  });
}

/** What the EPS will report, and the figures behind it. */
export function previewLines(
  { content, figures, check }: EpsPreview,
  t: T,
): { label: string; value: string }[] {
  if (!content) return [];
  const { recoverable, account, final, empAllce, levy } = content;
  const sectors = Object.keys(content.deMinimis ?? {}).map((sector) =>
    t.find(`eps.sectors.${sector}`),
  );
  const recovery = (recoverable?.included ?? []).flatMap((type): [string, string | undefined][] => {
    const name = t(`eps.types.${type}`);
    return [
      [t("eps.preview.paid", { name }), moneyIf(figures?.paidYTD[type])],
      [t("eps.preview.recovered", { name }), formatMoney(recoverable?.recovered[type] ?? 0)],
      [
        t("eps.preview.compensation", { name }),
        moneyIf(recoverable?.compensation[type] || undefined),
      ],
    ];
  });
  const lines: [string, string | false | undefined][] = [
    ...recovery,
    [t("eps.tags.noPayment"), rangeText(check.resolved.noPayment)],
    [t("eps.tags.inactivity"), rangeText(check.resolved.inactivity)],
    [
      t("eps.form.empAllce"),
      empAllce && t(empAllce === "yes" ? "eps.form.claim" : "eps.form.stopClaim"),
    ],
    [t("eps.form.deMinimis"), sectors.join(", ")],
    [t("eps.form.cis"), moneyIf(content.cisSuffered)],
    [t("eps.preview.levyDue"), moneyIf(levy?.levyDueYTD)],
    [t("eps.settings.levyAllowance"), moneyIf(levy?.annualAllowance)],
    [
      t("eps.tags.account"),
      account && `${account.holder} · ${account.sortCode} · ${account.accountNo}`,
    ],
    [t("eps.tags.forYear"), final?.forYear && t("common.yes")],
    [t("eps.tags.schemeCeased"), final?.schemeCeased && formatDate(final.dateCeased)],
    [t("eps.preview.payBill"), moneyIf(figures?.payBillYTD)],
    [
      t("eps.preview.eaClaimed"),
      figures && t(figures.history.eaClaimed ? "common.yes" : "common.no"),
    ],
  ];
  return lines.flatMap(([label, value]) => (value ? { label, value } : []));
}

/*
 * Draws the body of a payslip as a column of cards, from take-home pay down to the year to date.
 * Payments, deductions and year to date each have two sources: the lines of the `issued` payslip
 * when there is one, else rows built from the stored figures. Net and gross pay come from the
 * payslip itself in both cases. The sections share no state and load nothing; each works from the
 * payslip it is given.
 */
import type { IssuedLine, PayslipDetail } from "@quorvex/contracts/api/mobile/payslips";
import { View } from "react-native";
import { AppText } from "../../components/AppText";
import { Card } from "../../components/Card";
import { Footnote } from "../../components/Footnote";
import { KeyValueRow } from "../../components/KeyValueRow";
import { Money } from "../../components/Money";
import { Note } from "../../components/Note";
import { SectionLabel } from "../../components/SectionLabel";
import { Column, Row } from "../../components/Stack";
import { Tag } from "../../components/Tag";
import { useLang, useT } from "../../i18n/language";
import { formatDate, money } from "../../lib/format";
import { payDateLine, taxYearWithSlash } from "../../lib/payPeriod";
import { useTheme } from "../../theme/ThemeProvider";
import type { ColorName } from "../../theme/tokens";
import { deductionsOf, issuedDeductions, withoutZeros } from "./payslipLines";

interface SectionProps {
  payslip: PayslipDetail;
}

function Hero({ payslip, companyName }: SectionProps & { companyName?: string }) {
  const t = useT();
  const { issued, summary } = payslip;
  // An issued payslip has the last word: if its letter is empty, the tag below is left out and the
  // summary is not consulted. Without an issued payslip, a missing letter shows as a dash.
  const niLetter = issued ? issued.niLetter : summary.niLetter || "—";
  // Empty parts are dropped before joining, so a missing company name leaves no separator behind.
  const line = [payDateLine(payslip.period.paymentDate, t), companyName]
    .filter(Boolean)
    .join(" · ");
  return (
    <Card lift>
      <Column gap={8}>
        <AppText variant="sub" color="text2">
          {t("payslips.takeHomePay")}
        </AppText>
        <Money big value={payslip.net} />
        <Footnote>{line}</Footnote>
        <Row gap={8} style={{ flexWrap: "wrap" }}>
          <Tag label={t("payslips.taxCode")} value={issued?.taxCode || summary.taxCode || "—"} />
          {Boolean(niLetter) && <Tag label={t("payslips.niCategory")} value={niLetter} />}
        </Row>
      </Column>
    </Card>
  );
}

function VersionNote({ payslip: { version, versions } }: SectionProps) {
  const t = useT();
  // A first version replaces nothing, so it gets no note. From version 2 on, the date is that of
  // the entry in `versions` with the same number.
  if (version <= 1) return null;
  const date = formatDate(versions.find((one) => one.version === version)?.publishedAt);
  return (
    <Note
      tone="amber"
      icon="refresh"
      title={t("payslips.updatedTitle")}
      text={t("payslips.updatedBody", { version, date })}
    />
  );
}

/** `signed` lines are added to the pay or taken off it. */
function IssuedRows({ lines, signed }: { lines: readonly IssuedLine[]; signed?: boolean }) {
  const language = useLang();
  // With `signed`, an amount above zero gets a plus in front, so an addition can be told from a
  // deduction. A negative amount is left to `money`.
  return lines.map(({ name, detail, amount }, place) => (
    <KeyValueRow
      // Two lines may have the same name.
      key={place}
      label={name[language]}
      detail={detail}
      value={(signed && amount > 0 ? "+" : "") + money(amount)}
    />
  ));
}

function Payments({ payslip }: SectionProps) {
  const t = useT();
  // The stored earnings are dropped when an issued payslip exists, since its payments are listed
  // just above and the same pay could appear twice.
  const earnings = payslip.issued ? [] : (payslip.earnings ?? []);
  return (
    <>
      <SectionLabel>{t("payslips.payments")}</SectionLabel>
      <Card>
        <IssuedRows lines={withoutZeros(payslip.issued?.payments ?? [])} />
        {earnings.map(({ key, amount, hours }) => {
          const name = t(`payslips.earning_${key}`);
          // Missing hours and 0 hours both give the plain name.
          const label = hours ? t("payslips.earningHours", { name, hours }) : name;
          return <KeyValueRow key={key} label={label} value={money(amount)} />;
        })}
        <KeyValueRow strong label={t("payslips.totalPay")} value={money(payslip.gross)} />
      </Card>
    </>
  );
}

/** The rows below it carry the same figures, so a screen reader skips it. */
function ProportionBar({ parts }: { parts: { color: ColorName; amount: number }[] }) {
  const { colors, space, radius } = useTheme();
  // `flex` makes each amount a share of the width, so only positive ones can have a segment. Net
  // pay of 1500 with deductions of 300 and 200 fills about 75%, 15% and 10%; a refund of -50 gets
  // a row below but no segment.
  const segments = parts.filter(({ amount }) => amount > 0);
  if (segments.length === 0) return null;
  return (
    <Row
      aria-hidden
      gap={2}
      style={{ borderRadius: radius.pill, overflow: "hidden", marginVertical: space.scale[8] }}
    >
      {segments.map(({ color, amount }) => (
        <View
          key={color}
          style={{
            flex: amount,
            minWidth: space.scale[3],
            height: space.scale[12],
            backgroundColor: colors[color],
          }}
        />
      ))}
    </Row>
  );
}

function Deductions({ payslip: { issued, summary, net } }: SectionProps) {
  const t = useT();
  const language = useLang();
  const { colors } = useTheme();
  // Worked out even beside an issued payslip, because its total stands in wherever there is no
  // issued total.
  const stored = deductionsOf(summary);
  // Both branches end in the same shape of label, colour and amount, which feeds the bar and the
  // rows alike, so a swatch matches its segment. For stored lines the key only serves to find the
  // label: tax of -50 arrives here as `taxRefund` and is named as such.
  const lines = issued
    ? issuedDeductions(issued, language)
    : stored.lines.map(({ key, ...line }) => ({ ...line, label: t(`payslips.deduction_${key}`) }));
  return (
    <>
      <SectionLabel>{t("payslips.deductions")}</SectionLabel>
      <Card>
        <ProportionBar parts={[{ color: "accent", amount: net ?? 0 }, ...lines]} />
        {lines.map(({ label, color, amount }) => (
          <KeyValueRow key={label} swatch={colors[color]} label={label} value={money(amount)} />
        ))}
        <KeyValueRow
          strong
          label={t("payslips.totalDeductions")}
          value={money(issued?.totalDeductions ?? stored.total)}
        />
        <IssuedRows signed lines={issued?.adjustments ?? []} />
        <KeyValueRow
          strong
          swatch={colors.accent}
          label={t("payslips.takeHomePay")}
          value={money(net)}
        />
      </Card>
    </>
  );
}

function YearToDate({ payslip: { issued, summary, period } }: SectionProps) {
  const t = useT();
  // Issued lines are shown as they come, zeros included, in place of the three stored totals.
  // Those totals may be missing altogether, hence the `?.` on each.
  const { ytd } = summary;
  return (
    <>
      <SectionLabel>
        {t("payslips.yearToDate", { year: taxYearWithSlash(period.taxYear) })}
      </SectionLabel>
      <Card>
        {issued ? (
          <IssuedRows lines={issued.yearToDate} />
        ) : (
          <>
            <KeyValueRow label={t("payslips.taxablePay")} value={money(ytd?.gross)} />
            <KeyValueRow label={t("payslips.deduction_tax")} value={money(ytd?.tax)} />
            <KeyValueRow label={t("payslips.deduction_eeNI")} value={money(ytd?.eeNI)} />
          </>
        )}
      </Card>
    </>
  );
}

export function PayslipSections({ payslip, companyName }: SectionProps & { companyName?: string }) {
  return (
    <>
      <Hero payslip={payslip} companyName={companyName} />
      <VersionNote payslip={payslip} />
      <Payments payslip={payslip} />
      <Deductions payslip={payslip} />
      <YearToDate payslip={payslip} />
    </>
  );
}

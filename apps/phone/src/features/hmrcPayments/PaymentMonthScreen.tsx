import type { PaymentMonthDetail } from "@quorvex/contracts/api/mobile/employerViews";
import { HMRC_PAY_URL } from "../../api/buildConfig";
import { Linking } from "react-native";
import { getPaymentMonth } from "../../api/employer";
import { AppText } from "../../components/AppText";
import { Button } from "../../components/Button";
import { Card } from "../../components/Card";
import { Footnote } from "../../components/Footnote";
import { HeroSurface } from "../../components/HeroSurface";
import { KeyValueRow } from "../../components/KeyValueRow";
import { LinkGate } from "../../components/LinkGate";
import { Loaded } from "../../components/Loaded";
import { Screen } from "../../components/Screen";
import { SectionLabel } from "../../components/SectionLabel";
import { Column, Row } from "../../components/Stack";
import { useEmployer } from "../../hooks/useActiveLink";
import { useLinkQuery } from "../../hooks/useQuery";
import { useT } from "../../i18n/language";
import { formatDate, money } from "../../lib/format";
import { goBack, useParam } from "../../lib/navigation";
import { taxYearWithSlash } from "../../lib/payPeriod";
import { AmountDue, ReferenceCard, StateBadge } from "./PaymentParts";
import { breakdownLines, breakdownNotes, periodLabel, stateOf } from "./payments";

function Breakdown({ payment }: { payment: PaymentMonthDetail }) {
  const t = useT();
  const { hmrc, netPay, pension } = payment;
  return (
    <>
      <Card lift>
        <Column gap={8}>
          <AmountDue payment={payment} />
          <Row gap={8}>
            <AppText variant="bodySmall" color="text2">
              {t("employer.payBy", { date: formatDate(hmrc.dueDate) })} ·{" "}
              {taxYearWithSlash(payment.taxYear)}
            </AppText>
            <StateBadge payment={payment} />
          </Row>
          {stateOf(payment) === "estimate" && <Footnote>{t("employer.estimateBody")}</Footnote>}
        </Column>
      </Card>
      <ReferenceCard reference={hmrc.reference} />
      <SectionLabel>{t("employer.breakdown")}</SectionLabel>
      <Card>
        {breakdownLines(payment).map(([name, amount]) => (
          <KeyValueRow key={name} label={t(`employer.${name}`)} value={money(amount)} />
        ))}
        <KeyValueRow strong label={t("employer.dueToHmrc")} value={money(hmrc.amount)} />
      </Card>
      {breakdownNotes(payment, t).map((note) => (
        <Footnote key={note}>{note}</Footnote>
      ))}
      <SectionLabel>
        {t(payment.quarter ? "employer.alsoThisQuarter" : "employer.alsoThisMonth")}
      </SectionLabel>
      <Card>
        <KeyValueRow label={t("employer.netWages")} value={money(netPay.amount)} />
        <KeyValueRow label={t("employer.pension")} value={money(pension.amount)} />
        {pension.firstDueBy && (
          <KeyValueRow label={t("employer.pensionDue")} value={formatDate(pension.firstDueBy)} />
        )}
      </Card>
      <Button
        variant="soft"
        icon="globe"
        label={t("employer.howToPay")}
        onPress={() => void Linking.openURL(HMRC_PAY_URL).catch(() => {})}
      />
      <Footnote>{t("employer.hmrcNote")}</Footnote>
    </>
  );
}

export function PaymentMonthScreen() {
  const t = useT();
  const active = useEmployer();
  const { linkId } = active;
  const [taxYear, month] = [useParam("taxYear"), useParam("month")];
  const query = useLinkQuery(linkId, `er:${linkId}:payment:${taxYear}:${month}`, (id) =>
    getPaymentMonth(id, taxYear, month),
  );
  const title = query.data ? periodLabel(query.data, t) : t("employer.payments");
  return (
    <Screen background="bg" statusBar="light">
      <HeroSurface title={title} onBack={goBack} query={query}>
        <LinkGate state={active}>
          <Loaded query={query} message={t("employer.loadError")}>
            {(payment) => <Breakdown payment={payment} />}
          </Loaded>
        </LinkGate>
      </HeroSurface>
    </Screen>
  );
}

import type { PaymentMonth } from "@quorvex/contracts/api/mobile/employerViews";
import { setStringAsync } from "expo-clipboard";
import { useState } from "react";
import { AppText } from "../../components/AppText";
import { Badge } from "../../components/Badge";
import { Card } from "../../components/Card";
import { Footnote } from "../../components/Footnote";
import { Money } from "../../components/Money";
import { Column, Row } from "../../components/Stack";
import { TextLink } from "../../components/TextLink";
import { useT } from "../../i18n/language";
import { periodLabel, stateOf } from "./payments";

export function StateBadge({ payment }: { payment: PaymentMonth }) {
  const t = useT();
  return stateOf(payment) === "estimate" ? (
    <Badge tone="amber" label={t("employer.estimate")} />
  ) : (
    <Badge tone="green" label={t("employer.final")} />
  );
}

/** The first lines of a hero card. */
export function AmountDue({ payment }: { payment: PaymentMonth }) {
  const t = useT();
  return (
    <>
      <AppText variant="sub" color="text2">
        {t("employer.dueToHmrcFor", { label: periodLabel(payment, t) })}
      </AppText>
      <Money big value={payment.hmrc.amount} />
      {payment.alsoReportedBefore && <Footnote>{t("employer.alsoReportedBefore")}</Footnote>}
    </>
  );
}

export function ReferenceCard({ reference }: { reference: string }) {
  const t = useT();
  const [isCopied, setIsCopied] = useState(false);
  if (!reference) return null;
  const copy = (): void =>
    void setStringAsync(reference).then(setIsCopied, () => setIsCopied(false));
  return (
    <Card>
      <Row gap={12}>
        <Column fill gap={2}>
          <AppText variant="bodySmall" color={isCopied ? "green" : "text2"} aria-live="polite">
            {t(isCopied ? "employer.referenceCopied" : "employer.paymentReference")}
          </AppText>
          <AppText variant="bodyBold" selectable tabular>
            {reference}
          </AppText>
        </Column>
        <TextLink label={t("employer.copy")} onPress={copy} />
      </Row>
    </Card>
  );
}

import type { PaymentMonth } from "@quorvex/contracts/api/mobile/employerViews";
import { ukToday } from "@quorvex/rules/calendar/days";
import { router } from "expo-router";
import { getPayments } from "../../api/employer";
import { AppText } from "../../components/AppText";
import { Badge } from "../../components/Badge";
import { EmptyState } from "../../components/EmptyState";
import { Footnote } from "../../components/Footnote";
import { LinkGate } from "../../components/LinkGate";
import { ListItem } from "../../components/ListItem";
import { ListSurface } from "../../components/ListSurface";
import { Loaded } from "../../components/Loaded";
import { Money } from "../../components/Money";
import { RightColumn } from "../../components/RightColumn";
import { Screen } from "../../components/Screen";
import { ShellHeader } from "../../components/ShellHeader";
import { useEmployer } from "../../hooks/useActiveLink";
import { useLinkQuery } from "../../hooks/useQuery";
import { useT } from "../../i18n/language";
import { formatDate } from "../../lib/format";
import { taxYearWithSlash } from "../../lib/payPeriod";
import { StateBadge } from "./PaymentParts";
import { paymentPath, periodLabel, standingOf } from "./payments";

interface PaymentRowProps {
  payment: PaymentMonth;
  /** The tax year of the list, which a payment of another year names. */
  taxYear: string;
}

function PaymentRow({ payment, taxYear }: PaymentRowProps) {
  const t = useT();
  const otherYear = payment.taxYear === taxYear ? "" : taxYearWithSlash(payment.taxYear);
  const { isPending, isPast } = standingOf(payment, ukToday());
  const { amount, dueDate } = payment.hmrc;
  const due =
    dueDate && t(isPast ? "employer.wasDue" : "employer.due", { date: formatDate(dueDate) });
  const figures = (
    <RightColumn>
      <Money value={amount} />
      {!isPast && <StateBadge payment={payment} />}
    </RightColumn>
  );
  return (
    <ListItem
      wrapSubtitle
      leadingIcon="bank"
      tone={isPending || isPast ? "muted" : "violet"}
      title={[periodLabel(payment, t), otherYear].filter(Boolean).join(" · ")}
      subtitle={[due, payment.alsoReportedBefore && t("employer.alsoReportedBefore")]
        .filter(Boolean)
        .join(" · ")}
      right={isPending ? <Badge label={t("employer.noPayRunYet")} /> : figures}
      chevron={!isPending}
      onPress={isPending ? undefined : () => router.push(paymentPath(payment))}
    />
  );
}

export function PaymentsScreen() {
  const t = useT();
  const active = useEmployer();
  const { linkId, company } = active;
  const query = useLinkQuery(linkId, `er:${linkId}:payments`, (id) => getPayments(id));
  const year = query.data;
  const header = (
    <ShellHeader flat title={t("employer.payments")} companyName={company?.name}>
      {year && (
        <AppText variant="sub" color="onAccent">
          {t(year.frequency === "quarterly" ? "employer.everyQuarter" : "employer.everyMonth", {
            taxYear: taxYearWithSlash(year.taxYear),
          })}
        </AppText>
      )}
    </ShellHeader>
  );
  return (
    <Screen background="bg" statusBar="light">
      <ListSurface header={header} query={query}>
        <LinkGate state={active}>
          <Loaded query={query} message={t("employer.loadError")}>
            {({ taxYear, items, dueNext }) => {
              // In April, last year's last payment is still to be made.
              const isOfOtherYear = dueNext !== undefined && dueNext.taxYear !== taxYear;
              const listed = isOfOtherYear ? [dueNext, ...items] : items;
              return (
                <>
                  {listed.length === 0 && (
                    <EmptyState
                      icon="bank"
                      title={t("employer.nothingDueTitle")}
                      text={t("employer.nothingDueBody")}
                    />
                  )}
                  {listed.map((payment) => (
                    <PaymentRow
                      key={`${payment.taxYear}:${payment.month}`}
                      payment={payment}
                      taxYear={taxYear}
                    />
                  ))}
                  <Footnote>{t("employer.duePassedNote")}</Footnote>
                  <Footnote>{t("employer.hmrcNote")}</Footnote>
                </>
              );
            }}
          </Loaded>
        </LinkGate>
      </ListSurface>
    </Screen>
  );
}

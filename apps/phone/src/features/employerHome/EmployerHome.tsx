import type {
  EmployerHome as Home,
  PaymentMonth,
} from "@quorvex/contracts/api/mobile/employerViews";
import { HomeFrame } from "../shell/HomeFrame";
import { router } from "expo-router";
import { getHome } from "../../api/employer";
import { AppText } from "../../components/AppText";
import { Card } from "../../components/Card";
import { CountBubble } from "../../components/CountBubble";
import { Footnote } from "../../components/Footnote";
import { ListItem } from "../../components/ListItem";
import { Loaded } from "../../components/Loaded";
import { Money } from "../../components/Money";
import { SectionLabel } from "../../components/SectionLabel";
import { Row } from "../../components/Stack";
import { Touchable } from "../../components/Touchable";
import { useEmployer } from "../../hooks/useActiveLink";
import { useLinkQuery } from "../../hooks/useQuery";
import { useT } from "../../i18n/language";
import { formatDate } from "../../lib/format";
import { payDatesLine } from "../../lib/payPeriod";
import { PATHS } from "../../lib/paths";
import { useTheme } from "../../theme/ThemeProvider";
import { AmountDue, ReferenceCard, StateBadge } from "../hmrcPayments/PaymentParts";
import { paymentPath, stateOf } from "../hmrcPayments/payments";
import { StatusBadge } from "../payRuns/StatusBadge";

/** If nothing is due, the current month's payment stands there with its amount, such as £0.00. */
function DueToHmrc({ payment }: { payment: PaymentMonth | undefined }) {
  const t = useT();
  const { space } = useTheme();
  if (!payment) return null;
  return (
    <>
      <Card lift>
        <Touchable
          style={{ gap: space.scale[8] }}
          onPress={() => router.push(paymentPath(payment))}
        >
          <AmountDue payment={payment} />
          <Row gap={8}>
            <Footnote>{t("employer.payBy", { date: formatDate(payment.hmrc.dueDate) })}</Footnote>
            {stateOf(payment) === "estimate" && <StateBadge payment={payment} />}
          </Row>
          <AppText variant="link" color="accent">
            {t("employer.seeBreakdown")}
          </AppText>
        </Touchable>
      </Card>
      <ReferenceCard reference={payment.hmrc.reference} />
    </>
  );
}

function MonthAmounts({ payment }: { payment: PaymentMonth }) {
  const t = useT();
  const { netPay, pension } = payment;
  return (
    <>
      <ListItem
        wrapSubtitle
        leadingIcon="users"
        title={t("employer.netWages")}
        subtitle={payDatesLine(netPay.payDates, t)}
        right={<Money value={netPay.amount} />}
        onPress={() => router.replace(PATHS.payruns)}
      />
      <ListItem
        wrapSubtitle
        leadingIcon="trend"
        title={t("employer.pension")}
        subtitle={
          pension.firstDueBy
            ? t("employer.due", { date: formatDate(pension.firstDueBy) })
            : undefined
        }
        right={<Money value={pension.amount} />}
        onPress={() => router.push(paymentPath(payment))}
      />
    </>
  );
}

function ThisMonth({ home: { thisMonth, nextPayDate, nextPayStatus } }: { home: Home }) {
  const t = useT();
  if (!thisMonth && !nextPayDate) return null;
  return (
    <>
      <SectionLabel>
        {t(thisMonth?.quarter ? "employer.thisQuarter" : "employer.thisMonth")}
      </SectionLabel>
      {thisMonth && <MonthAmounts payment={thisMonth} />}
      {nextPayDate && (
        <ListItem
          leadingIcon="calendar"
          tone="muted"
          title={t("employer.nextPayRun")}
          subtitle={formatDate(nextPayDate)}
          right={nextPayStatus && <StatusBadge hmrc={nextPayStatus} />}
          onPress={() => router.replace(PATHS.payruns)}
        />
      )}
    </>
  );
}

function ToDo({ home: { openRequests, pendingStaffChanges, unreadChat } }: { home: Home }) {
  const t = useT();
  const { canStaffChanges, canChat } = useEmployer();
  return (
    <>
      <SectionLabel>{t("employer.toDo")}</SectionLabel>
      <ListItem
        chevron
        leadingIcon="inbox"
        title={t("employer.requests")}
        subtitle={
          openRequests > 0
            ? t("employer.openCount", { n: openRequests })
            : t("employer.nothingOpen")
        }
        right={<CountBubble count={openRequests} />}
        onPress={() => router.push(`${PATHS.requests}?pushed=1`)}
      />
      {canStaffChanges && (
        <ListItem
          chevron
          wrapTitle
          leadingIcon="userplus"
          tone="green"
          title={t("employer.staffChanges")}
          subtitle={t("employer.startersAndLeavers")}
          right={<CountBubble count={pendingStaffChanges} />}
          onPress={() => router.push(PATHS.staff)}
        />
      )}
      {canChat && (
        <ListItem
          chevron
          leadingIcon="chat"
          title={t("employer.messages")}
          subtitle={t("employer.messageTeam")}
          right={<CountBubble count={unreadChat} />}
          onPress={() => router.push(`${PATHS.chat}?pushed=1`)}
        />
      )}
    </>
  );
}

export function EmployerHome() {
  const t = useT();
  const active = useEmployer();
  const { linkId, role } = active;
  const query = useLinkQuery(linkId, `er:${linkId}:home`, getHome);
  return (
    <HomeFrame
      home="employer"
      active={active}
      greeting={t("employer.greeting")}
      roleChip={role ? t(`profile.${role}`) : undefined}
      query={query}
    >
      <Loaded query={query}>
        {(home) => (
          <>
            <DueToHmrc payment={home.dueNext ?? home.thisMonth} />
            <ThisMonth home={home} />
            <Footnote>{t("employer.hmrcNote")}</Footnote>
            <ToDo home={home} />
          </>
        )}
      </Loaded>
    </HomeFrame>
  );
}

import type { StaffCard } from "@quorvex/contracts/api/mobile/employerViews";
import { type EntryOptions, hoursLabel, periodOf } from "./hours";
import { router } from "expo-router";
import { useState } from "react";
import { getEmployee, getEmployeeHours } from "../../api/employer";
import { AppText } from "../../components/AppText";
import { Badge } from "../../components/Badge";
import { Button } from "../../components/Button";
import { Card } from "../../components/Card";
import { Footnote } from "../../components/Footnote";
import { HeroSurface } from "../../components/HeroSurface";
import { IconButton } from "../../components/IconButton";
import { IconTile } from "../../components/IconTile";
import { KeyValueRow } from "../../components/KeyValueRow";
import { LinkGate } from "../../components/LinkGate";
import { ListItem } from "../../components/ListItem";
import { Loaded } from "../../components/Loaded";
import { Money } from "../../components/Money";
import { Screen } from "../../components/Screen";
import { SectionLabel } from "../../components/SectionLabel";
import { Column, Row } from "../../components/Stack";
import { useEmployer } from "../../hooks/useActiveLink";
import { useLinkQuery } from "../../hooks/useQuery";
import { useLang, useT } from "../../i18n/language";
import { formatDate } from "../../lib/format";
import { initials } from "../../lib/initials";
import { goBack, useParam } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";
import { paymentDate, translatePeriodLabel } from "../../lib/payPeriod";
import { refresh } from "../../lib/queryCache";
import { forgetKept, peekKept } from "../../session/keptWork";
import { useTheme } from "../../theme/ThemeProvider";
import { useReportedLeaving } from "../requests/requestData";
import { StatusBadge } from "../requests/StatusBadge";
import { frequencyText } from "./frequencyText";
import { hoursKey, HoursSheet } from "./HoursSheet";
import { PayHiddenNote } from "./PayHiddenNote";

const hoursQueryKey = (linkId: string | null, employeeId: string): string =>
  `er:${linkId}:emp:${employeeId}:hours`;

/** Null unless this link may enter hours for this employee. */
function useHoursEntry(card: StaffCard | undefined): EntryOptions | null {
  const { linkId, canHours } = useEmployer();
  const isOffered = canHours && card?.salaryType === "hourly" && card.state !== "left";
  const employeeId = card?.employeeId ?? "";
  const { data } = useLinkQuery(
    isOffered ? linkId : null,
    hoursQueryKey(linkId, employeeId),
    (id) => getEmployeeHours(id, employeeId),
  );
  return isOffered && data?.periodType ? { ...data, periodType: data.periodType } : null;
}

function Identity({ card, options }: { card: StaffCard; options: EntryOptions | null }) {
  const t = useT();
  const { space } = useTheme();
  const hours = options && periodOf(options, "this")?.hours;
  const hasLeft = card.state === "left";
  return (
    <Card lift>
      <Column center gap={8}>
        <IconTile text={initials(card.name)} size={space.scale[64]} radius={space.scale[32]} />
        <AppText variant="title" role="heading" center>
          {card.name}
        </AppText>
        {Boolean(card.jobTitle) && <AppText color="text2">{card.jobTitle}</AppText>}
        <Row gap={8}>
          <Badge
            tone={hasLeft ? "neutral" : "green"}
            label={t(hasLeft ? "employer.filterLeft" : "employer.filterActive")}
          />
          {options && typeof hours === "number" && (
            <Badge
              tone="violet"
              label={t("employer.hoursEntered", { hours, label: hoursLabel(options, "this", t) })}
            />
          )}
        </Row>
      </Column>
    </Card>
  );
}

function Details({ card }: { card: StaffCard }) {
  const t = useT();
  const rows = [
    ["employer.startedLabel", card.start && formatDate(card.start)],
    ["employer.paidLabel", frequencyText(card.payFrequency, t)],
    ["employer.niNumber", card.ninoMasked],
    ["employer.address", card.address],
  ] as const;
  return (
    <Card>
      {rows.map(([label, value]) =>
        value ? <KeyValueRow key={label} label={t(label)} value={value} /> : null,
      )}
    </Card>
  );
}

function Payslips({ card: { recentPayslips, employeeId } }: { card: StaffCard }) {
  const t = useT();
  if (!recentPayslips) return <PayHiddenNote />;
  if (recentPayslips.length === 0) return <Footnote>{t("employer.noPayslips")}</Footnote>;
  return recentPayslips.map(({ pubId, period, net }) => (
    <ListItem
      key={pubId}
      chevron
      wrapTitle
      leadingIcon="receipt"
      title={paymentDate(period)}
      subtitle={translatePeriodLabel(period.label, t)}
      right={<Money value={net} />}
      onPress={() => router.push(`${PATHS.staffPayslip}/${pubId}?employeeId=${employeeId}`)}
    />
  ));
}

function Reports({ card: { employeeId, name, state } }: { card: StaffCard }) {
  const t = useT();
  const { linkId, canStaffChanges, canRequests } = useEmployer();
  const reported = useReportedLeaving(canStaffChanges ? linkId : null, employeeId);
  return (
    <>
      {canStaffChanges && state !== "left" && (
        <>
          <ListItem
            chevron
            leadingIcon="userminus"
            tone="rose"
            title={t(reported ? "staff.leavingReported" : "employer.reportLeaving")}
            subtitle={reported?.ref}
            right={reported && <StatusBadge status={reported.status} />}
            onPress={() =>
              router.push(
                reported
                  ? `${PATHS.requests}/${reported.id}`
                  : `${PATHS.staff}/leaver?id=${employeeId}`,
              )
            }
          />
          <ListItem
            chevron
            leadingIcon="edit"
            title={t("employer.reportChange")}
            subtitle={t("employer.reportChangeSub")}
            onPress={() => router.push(`${PATHS.staff}/change?id=${employeeId}`)}
          />
        </>
      )}
      {canRequests && (
        <Button
          variant="soft"
          icon="help"
          label={t("employer.askAbout", { name: name.split(" ")[0] ?? name })}
          onPress={() =>
            router.push(`${PATHS.requests}/new?kind=question&employeeId=${employeeId}`)
          }
        />
      )}
    </>
  );
}

export function EmployeeScreen() {
  const t = useT();
  const lang = useLang();
  const active = useEmployer();
  const { linkId } = active;
  const employeeId = useParam("id");
  const query = useLinkQuery(linkId, `er:${linkId}:emp:${employeeId}`, (id) =>
    getEmployee(id, employeeId),
  );
  const options = useHoursEntry(query.data);
  const keptHours = hoursKey(employeeId);
  const [isEntering, setIsEntering] = useState(() => peekKept(keptHours) !== undefined);
  function enterHours(): void {
    // Somebody else of the company may have entered some since they were read.
    refresh(hoursQueryKey(linkId, employeeId));
    setIsEntering(true);
  }
  function closeHours(): void {
    setIsEntering(false);
    forgetKept(keptHours);
  }
  const period = options ? hoursLabel(options, "this", t).toLocaleLowerCase(lang) : "";
  return (
    <Screen background="bg" statusBar="light">
      <HeroSurface
        onBack={goBack}
        query={query}
        rightAction={
          options && (
            <IconButton icon="clock" label={t("employer.hoursTitle")} onPress={enterHours} />
          )
        }
      >
        <LinkGate state={active}>
          <Loaded query={query}>
            {(card) => (
              <>
                <Identity card={card} options={options} />
                <Details card={card} />
                <SectionLabel>{t("employer.lastPayslips")}</SectionLabel>
                <Payslips card={card} />
                {options && (
                  <Button
                    variant="soft"
                    icon="clock"
                    label={t("employer.enterHoursFor", { period })}
                    onPress={enterHours}
                  />
                )}
                <Reports card={card} />
                <Footnote>{t("employer.privateNote")}</Footnote>
              </>
            )}
          </Loaded>
        </LinkGate>
      </HeroSurface>
      {options && linkId && (
        <HoursSheet
          visible={isEntering}
          onClose={closeHours}
          linkId={linkId}
          employeeName={query.data?.name ?? ""}
          options={options}
        />
      )}
    </Screen>
  );
}

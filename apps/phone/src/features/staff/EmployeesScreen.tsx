import type { StaffRow } from "@quorvex/contracts/api/mobile/employerViews";
import type { EmploymentState } from "@quorvex/contracts/api/mobile/me";
import { router } from "expo-router";
import { useState } from "react";
import { useWindowDimensions } from "react-native";
import { getEmployees } from "../../api/employer";
import { Badge } from "../../components/Badge";
import { Button } from "../../components/Button";
import { Footnote } from "../../components/Footnote";
import { Icon } from "../../components/Icon";
import { LinkGate } from "../../components/LinkGate";
import { ListItem } from "../../components/ListItem";
import { ListSurface } from "../../components/ListSurface";
import { Money } from "../../components/Money";
import { NoRows } from "../../components/NoRows";
import { RightColumn } from "../../components/RightColumn";
import { Screen } from "../../components/Screen";
import { SearchBox } from "../../components/SearchBox";
import { Segment } from "../../components/Segment";
import { ShellHeader } from "../../components/ShellHeader";
import { useEmployer } from "../../hooks/useActiveLink";
import { useLinkQuery } from "../../hooks/useQuery";
import { useT } from "../../i18n/language";
import { formatDate } from "../../lib/format";
import { initials } from "../../lib/initials";
import { PATHS } from "../../lib/paths";
import { useTheme } from "../../theme/ThemeProvider";

const APP_STATES = {
  linked: ["green", "employer.appUses"],
  invited: ["amber", "employer.appInvited"],
  none: ["neutral", "employer.appNone"],
} as const;

/** Below this width a badge beside the name would break it in the middle of a word. */
const NARROW_WIDTH = 360;

function EmployeeRow({ row }: { row: StaffRow }) {
  const t = useT();
  const { colors } = useTheme();
  const isNarrow = useWindowDimensions().width < NARROW_WIDTH;
  const { name, jobTitle, start, end, lastNet, appState } = row;
  const [tone, label] = Object.hasOwn(APP_STATES, appState)
    ? APP_STATES[appState]
    : APP_STATES.none;
  const since = end
    ? t("employer.leftOn", { date: formatDate(end) })
    : start && t("employer.started", { date: formatDate(start) });
  return (
    <ListItem
      chevron
      wrapTitle
      wrapSubtitle
      leadingText={initials(name)}
      title={name}
      subtitle={jobTitle || undefined}
      detail={
        <>
          {since && <Footnote>{since}</Footnote>}
          {isNarrow && <Footnote>{t(label)}</Footnote>}
        </>
      }
      right={
        <RightColumn>
          {lastNet === undefined && <Icon name="lock" size={16} color={colors.text2} />}
          {typeof lastNet === "number" && <Money value={lastNet} />}
          {!isNarrow && <Badge tone={tone} label={t(label)} />}
        </RightColumn>
      }
      onPress={() => router.push(`${PATHS.employees}/${row.employeeId}`)}
    />
  );
}

function NewEmployeeButton() {
  const t = useT();
  return (
    <Button
      icon="userplus"
      label={t("employer.newEmployee")}
      onPress={() => router.push(`${PATHS.staff}/starter`)}
    />
  );
}

export function EmployeesScreen() {
  const t = useT();
  const active = useEmployer();
  const { linkId, company, canStaffChanges } = active;
  const [status, setStatus] = useState<EmploymentState>("active");
  const [search, setSearch] = useState("");
  const query = useLinkQuery(linkId, `er:${linkId}:emps:${status}:${search}`, async (id) => {
    const found = await getEmployees(id, { status, q: search || undefined });
    return { ...found, isSearch: search !== "" };
  });
  // The query keeps the other list until this one has arrived.
  const ofStatus = query.data?.items.filter(({ state }) => state === status);
  const rows = query.error ? [] : (ofStatus ?? []);
  const total = query.data?.counts[status] ?? 0;
  const isPart = query.data?.isSearch === false && rows.length > 0 && rows.length < total;
  const option = (key: EmploymentState, label: string) => ({
    key,
    label: query.data ? `${label} · ${query.data.counts[key]}` : label,
  });
  const filters = [
    option("active", t("employer.filterActive")),
    option("left", t("employer.filterLeft")),
  ];
  const header = (
    <ShellHeader flat title={t("employer.tabEmployees")} companyName={company?.name}>
      <Segment options={filters} value={status} onChange={setStatus} />
    </ShellHeader>
  );
  return (
    <Screen background="bg" statusBar="light" keyboard>
      <ListSurface
        header={header}
        query={query}
        list={{
          items: rows,
          keyOf: (row) => row.employeeId,
          renderItem: (row) => <EmployeeRow row={row} />,
          footer: canStaffChanges && <NewEmployeeButton />,
        }}
      >
        {linkId && (
          <SearchBox
            value={search}
            onChangeText={setSearch}
            placeholder={t("employer.searchEmployees")}
          />
        )}
        {isPart && (
          <Footnote>{t("employer.firstEmployees", { shown: rows.length, total })}</Footnote>
        )}
        {rows.length === 0 && (
          <LinkGate state={active}>
            <NoRows
              query={query}
              message={t("employer.loadError")}
              icon="users"
              title={t("employer.noEmployeesTitle")}
              text={t("employer.noEmployeesBody")}
            />
          </LinkGate>
        )}
      </ListSurface>
    </Screen>
  );
}

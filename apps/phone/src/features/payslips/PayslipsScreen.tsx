/*
 * Lists the payslips of one employment by tax year, with pills in the header to change the year.
 * The chosen year goes into the query, and `payslipsOfYear` then settles which year is shown and
 * which rows belong to it. A tap opens the payslip, while a long press stores the row in
 * `menuRow`, from which the screen's single download menu takes its document and title.
 */
import type { PubSummary } from "@quorvex/contracts/api/mobile/payslips";
import { router } from "expo-router";
import { useState } from "react";
import { View } from "react-native";
import { getPayslips } from "../../api/employee";
import { Badge } from "../../components/Badge";
import { ListItem } from "../../components/ListItem";
import { ListSurface } from "../../components/ListSurface";
import { Money } from "../../components/Money";
import { Note } from "../../components/Note";
import { RightColumn } from "../../components/RightColumn";
import { Screen } from "../../components/Screen";
import { ShellHeader } from "../../components/ShellHeader";
import { useEmployment } from "../../hooks/useActiveLink";
import { useLinkQuery } from "../../hooks/useQuery";
import { useT } from "../../i18n/language";
import { PATHS } from "../../lib/paths";
import { monthName, payDateLine, taxYearWithSlash } from "../../lib/payPeriod";
import { EmploymentPending } from "../employeeHome/EmploymentPending";
import { useDocActions } from "../pdfViewer/useDocActions";
import { payslipsOfYear, statusOf } from "./payslipLines";
import { YearPills } from "./YearPills";

function PayslipRow({ payslip, onMenu }: { payslip: PubSummary; onMenu: () => void }) {
  const t = useT();
  const month = monthName(payslip.period);
  // Null when there is neither an open question nor a correction, and then no badge is drawn.
  const status = statusOf(payslip);
  return (
    <ListItem
      wrapSubtitle
      leadingText={month.slice(0, 3).toUpperCase()}
      title={month}
      subtitle={payDateLine(payslip.period.paymentDate, t)}
      right={
        <RightColumn>
          <Money value={payslip.net} />
          {status && (
            <View>
              <Badge tone={status.tone} label={t(status.label)} />
            </View>
          )}
        </RightColumn>
      }
      onPress={() => router.push(`${PATHS.payslips}/${payslip.pubId}`)}
      onLongPress={onMenu}
    />
  );
}

/**
 * Without a year, chosen or listed in the answer, the wording speaks of payslips in general.
 */
function NoPayslips({ year }: { year?: string }) {
  const t = useT();
  return (
    <Note
      tone="violet"
      icon="receipt"
      title={
        year
          ? t("payslips.noPayslipsYearTitle", { year: taxYearWithSlash(year) })
          : t("payslips.noPayslipsTitle")
      }
      text={t(year ? "payslips.noPayslipsYearBody" : "payslips.noPayslipsBody")}
    />
  );
}

export function PayslipsScreen() {
  const t = useT();
  const { linkId, company } = useEmployment();
  const [chosenYear, setChosenYear] = useState<string>();
  const [menuRow, setMenuRow] = useState<PubSummary>();
  // Each chosen year has its own key, and the first load runs under `all`.
  const query = useLinkQuery(linkId, `emp:${linkId}:payslips:${chosenYear ?? "all"}`, (id) =>
    getPayslips(id, chosenYear),
  );
  // The menu serves the row that was pressed last; before any long press it has no document.
  const actions = useDocActions({
    linkId,
    docRef: menuRow ? { kind: "payslip", pubId: menuRow.pubId } : null,
    title: monthName(menuRow?.period),
  });
  // With nothing chosen and `taxYears` starting with 26-27, the year is 26-27 and rows of 25-26
  // are filtered out, although the answer holds them.
  const { year, rows } = payslipsOfYear(query.data, chosenYear);
  const years = query.data?.taxYears ?? [];
  // An error hides the rows even if older data is there. A running load counts as pending only
  // while there are no rows, so a refresh leaves the list standing and the empty note does not
  // show before the answer is in.
  const isPending = Boolean(query.error) || !query.data || (query.loading && rows.length === 0);
  // React applies both state changes in one render, so the sheet opens with the new row and not
  // the one before it.
  function openMenu(payslip: PubSummary): void {
    setMenuRow(payslip);
    actions.open();
  }
  const header = (
    <ShellHeader flat title={t("payslips.payslipsTitle")} companyName={company?.name}>
      {years.length > 0 && <YearPills years={years} active={year} onChoose={setChosenYear} />}
    </ShellHeader>
  );
  return (
    <Screen background="bg" statusBar="light">
      <ListSurface
        header={header}
        query={query}
        list={{
          items: isPending ? [] : rows,
          keyOf: (payslip) => payslip.pubId,
          renderItem: (payslip) => (
            <PayslipRow payslip={payslip} onMenu={() => openMenu(payslip)} />
          ),
        }}
      >
        {isPending ? (
          <EmploymentPending error={query.error} onRetry={query.refetch} />
        ) : (
          actions.savedNote || (rows.length === 0 && <NoPayslips year={year} />)
        )}
      </ListSurface>
      {actions.sheet}
    </Screen>
  );
}

/*
 * Lays out a single payslip around a query that the caller has already started. The payslip taken
 * from that query decides whether the content or the caller's `pending` node is drawn. The share
 * icon and the download button both open the one menu held by `useDocActions`, whose sheet is
 * drawn at the end of the screen. The route, the document and the bottom action come in as props,
 * so the page needs no knowledge of who is looking.
 */
import type { PayslipDetail } from "@quorvex/contracts/api/mobile/payslips";
import { router } from "expo-router";
import type { ReactNode } from "react";
import { BottomActions } from "../../components/BottomActions";
import { Button } from "../../components/Button";
import { HeroSurface } from "../../components/HeroSurface";
import { ListItem } from "../../components/ListItem";
import { Screen } from "../../components/Screen";
import { Column } from "../../components/Stack";
import type { LinkState } from "../../hooks/useActiveLink";
import type { Query } from "../../hooks/useQuery";
import { useT } from "../../i18n/language";
import type { AddressSource, DocRef } from "../../lib/documents";
import { goBack } from "../../lib/navigation";
import { monthYear } from "../../lib/payPeriod";
import { useDocActions } from "../pdfViewer/useDocActions";
import { PayslipSections } from "./PayslipSections";

interface PayslipPageProps {
  active: Pick<LinkState, "linkId" | "company">;
  query: Query<PayslipDetail>;
  /**
   * Null when the route lacks an id that is needed to name the document.
   */
  docRef: DocRef | null;
  /**
   * Handed to the download menu as `fetchUrl`; the employee's own screen leaves it out.
   */
  downloadUrl?: AddressSource;
  /** The route of the whole document. */
  fullPath: string;
  /** Drawn while the payslip is loading or has failed to load. */
  pending: ReactNode;
  bottomAction?: ReactNode;
}

/** One payslip, for its employee and for the employer alike. */
export function PayslipPage(props: PayslipPageProps) {
  const { active, query, docRef, downloadUrl, fullPath, pending, bottomAction } = props;
  const t = useT();
  // After an error, data still held from an earlier load is not shown, and `pending` takes its
  // place.
  const payslip = query.error ? undefined : query.data;
  const title = monthYear(payslip?.period) || t("payslips.payslip");
  const actions = useDocActions({ linkId: active.linkId, docRef, title, fetchUrl: downloadUrl });
  // The bottom bar needs a payslip and something to hold: the saved note, the caller's action, or
  // both.
  const bottom = payslip && (actions.savedNote || bottomAction);
  return (
    <Screen background="bg" statusBar="light">
      <HeroSurface
        title={title}
        onBack={goBack}
        rightAction={payslip && actions.shareIcon}
        query={query}
      >
        {payslip ? (
          <>
            <PayslipSections payslip={payslip} companyName={active.company?.name} />
            <ListItem
              chevron
              leadingIcon="doc"
              title={t("payslips.viewFull")}
              subtitle={t("payslips.viewFullSub")}
              onPress={() => router.push(fullPath)}
            />
            <Button
              variant="soft"
              icon="download"
              label={t("payslips.downloadPdf")}
              onPress={actions.open}
            />
          </>
        ) : (
          pending
        )}
      </HeroSurface>
      {bottom && (
        <BottomActions>
          <Column gap={12}>
            {actions.savedNote}
            {bottomAction}
          </Column>
        </BottomActions>
      )}
      {actions.sheet}
    </Screen>
  );
}

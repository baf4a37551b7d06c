/*
 * Offers a person an export of their data and the deletion of their account. Both run through one
 * `useConfirmedWrite`, which supplies the busy state, the error text and a sheet of its own. The
 * export starts at once and ends in a note on this page; the deletion first asks in a
 * `ConfirmSheet` and ends by leaving for the login screen.
 */
import { useState } from "react";
import { deleteAccount, requestDataExport } from "../../api/me";
import { ConfirmSheet } from "../../components/ConfirmSheet";
import { ErrorNote } from "../../components/ErrorNote";
import { ListItem } from "../../components/ListItem";
import { Note } from "../../components/Note";
import { Spinner } from "../../components/Spinner";
import { SubPage } from "../../components/SubPage";
import { useT } from "../../i18n/language";
import { goBack, resetTo } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";
import { endSession } from "../../session/endSession";
import { useConfirmedWrite } from "../stepUp/useConfirmedWrite";

/**
 * Waits for the session to end before showing the login screen, so that screen never opens on a
 * session that is still being closed. If ending it throws, the reset doesn't happen.
 */
async function leave(): Promise<void> {
  await endSession();
  resetTo(PATHS.login);
}

export function MyDataScreen() {
  const t = useT();
  const { confirm, isBusy, text, sheet } = useConfirmedWrite();
  const [isExporting, setIsExporting] = useState(false);
  const [isAsking, setIsAsking] = useState(false);

  // The note from an earlier export goes first; otherwise it would stay beside the error if this
  // one fails.
  function exportData(): void {
    setIsExporting(false);
    confirm(requestDataExport(), { onDone: () => setIsExporting(true) });
  }

  return (
    <SubPage title={t("payslips.myDataTitle")} onBack={goBack}>
      {isExporting && (
        <Note
          tone="green"
          icon="check"
          title={t("payslips.preparingDataTitle")}
          text={t("payslips.preparingDataBody")}
        />
      )}
      <ErrorNote text={text()} />
      <ListItem
        chevron
        wrapSubtitle
        testID="mydata.download"
        leadingIcon="download"
        title={t("payslips.downloadMyData")}
        subtitle={t("payslips.downloadMyDataSub")}
        onPress={exportData}
      />
      <ListItem
        chevron
        wrapSubtitle
        testID="mydata.delete"
        leadingIcon="trash"
        tone="rose"
        title={t("payslips.deleteAccount")}
        subtitle={t("payslips.deleteAccountSub")}
        onPress={() => setIsAsking(true)}
      />
      {isBusy && <Spinner />}
      <ConfirmSheet
        destructive
        visible={isAsking}
        icon="trash"
        title={t("payslips.deleteAccount")}
        body={t("payslips.deleteAccountSub")}
        confirmLabel={t("payslips.deleteAccount")}
        onConfirm={() => {
          // Closes the question before the write starts, so that it isn't still open when the
          // write's own sheet has to appear.
          setIsAsking(false);
          confirm(deleteAccount(), { onDone: leave });
        }}
        onClose={() => setIsAsking(false)}
      />
      {sheet}
    </SubPage>
  );
}

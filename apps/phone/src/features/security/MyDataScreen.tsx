import type { StepUpAction } from "@quorvex/contracts/api/mobile/auth";
import { useState } from "react";
import { deleteAccount, requestDataExport } from "../../api/me";
import { ConfirmSheet } from "../../components/ConfirmSheet";
import { ErrorNote } from "../../components/ErrorNote";
import { ListItem } from "../../components/ListItem";
import { Note } from "../../components/Note";
import { Spinner } from "../../components/Spinner";
import { SubPage } from "../../components/SubPage";
import { useBusy } from "../../hooks/useBusy";
import { useT } from "../../i18n/language";
import { errorText } from "../../lib/errorText";
import { goBack, resetTo } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";
import { endSession } from "../../session/endSession";
import { useStepUp } from "../stepUp/useStepUp";

async function deleteAndLeave(token: string): Promise<void> {
  await deleteAccount(token);
  await endSession();
  resetTo(PATHS.login);
}

export function MyDataScreen() {
  const t = useT();
  const stepUp = useStepUp();
  const [isExporting, setIsExporting] = useState(false);
  const [isAsking, setIsAsking] = useState(false);
  const [error, setError] = useState("");
  const [isBusy, run] = useBusy();

  function confirm(action: StepUpAction, send: (token: string) => Promise<void>): void {
    if (isBusy) return;
    setError("");
    stepUp.confirm(action, (token) =>
      run(() => send(token).catch((failure) => setError(errorText(failure, t)))),
    );
  }

  async function exportData(token: string): Promise<void> {
    setIsExporting(false);
    await requestDataExport(token);
    setIsExporting(true);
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
      <ErrorNote text={error} />
      <ListItem
        chevron
        wrapSubtitle
        testID="mydata.download"
        leadingIcon="download"
        title={t("payslips.downloadMyData")}
        subtitle={t("payslips.downloadMyDataSub")}
        onPress={() => confirm("export", exportData)}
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
          setIsAsking(false);
          confirm("delete_account", deleteAndLeave);
        }}
        onClose={() => setIsAsking(false)}
      />
      {stepUp.sheet}
    </SubPage>
  );
}

import type { StepUpAction } from "@quorvex/contracts/api/mobile/auth";
import { router } from "expo-router";
import { useState } from "react";
import { regenerateBackupCodes, totpDisable } from "../../api/auth";
import { AppText } from "../../components/AppText";
import { Badge } from "../../components/Badge";
import { BottomSheet } from "../../components/BottomSheet";
import { Button } from "../../components/Button";
import { ErrorNote } from "../../components/ErrorNote";
import { ListItem } from "../../components/ListItem";
import { useMe } from "../../hooks/useActiveLink";
import { useT } from "../../i18n/language";
import { errorText } from "../../lib/errorText";
import { PATHS } from "../../lib/paths";
import { invalidate } from "../../lib/queryCache";
import { BackupCodes } from "../authenticator/BackupCodes";
import { useStepUp } from "../stepUp/useStepUp";

/** Only its button closes it: the codes are shown once, and the old ones no longer work. */
function NewCodesSheet({ codes, onDone }: { codes: string[] | null; onDone: () => void }) {
  const t = useT();
  return (
    <BottomSheet
      visible={codes !== null}
      dismissable={false}
      onClose={onDone}
      title={t("auth.saveCodesTitle")}
    >
      <AppText color="text2">{t("auth.saveCodesLine")}</AppText>
      <BackupCodes codes={codes ?? []} />
      <Button label={t("common.done")} onPress={onDone} />
    </BottomSheet>
  );
}

export function AuthenticatorRows() {
  const t = useT();
  const isOn = useMe().data?.account.mfaEnabled;
  const stepUp = useStepUp();
  const [codes, setCodes] = useState<string[] | null>(null);
  const [error, setError] = useState("");

  function confirm(action: StepUpAction, send: (token: string) => Promise<void>): void {
    setError("");
    stepUp.confirm(action, (token) =>
      send(token).catch((failure) => setError(errorText(failure, t))),
    );
  }
  const renewCodes = () =>
    confirm("backup_codes", async (token) => {
      setCodes((await regenerateBackupCodes(token)).backupCodes);
    });
  const turnOff = () =>
    confirm("totp_disable", async (token) => {
      await totpDisable(token);
      invalidate("me");
    });

  return (
    <>
      <ErrorNote text={error} />
      <ListItem
        wrapTitle
        leadingIcon="shield"
        tone={isOn ? "green" : "muted"}
        title={t("auth.authenticatorApp")}
        right={
          isOn !== undefined && (
            <Badge
              tone={isOn ? "green" : "neutral"}
              label={t(isOn ? "profile.on" : "profile.off")}
            />
          )
        }
      />
      {isOn && (
        <>
          <ListItem
            chevron
            leadingIcon="refresh"
            title={t("profile.newBackupCodes")}
            subtitle={t("profile.newBackupCodesSub")}
            onPress={renewCodes}
          />
          <ListItem
            chevron
            leadingIcon="x"
            tone="rose"
            title={t("profile.totpTurnOff")}
            onPress={turnOff}
          />
        </>
      )}
      {isOn === false && (
        <Button
          variant="soft"
          label={t("profile.totpTurnOn")}
          onPress={() => router.push(PATHS.totpSetup)}
        />
      )}
      {stepUp.sheet}
      <NewCodesSheet codes={codes} onDone={() => setCodes(null)} />
    </>
  );
}

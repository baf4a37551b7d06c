/*
 * Draws the authenticator part of the security page: a status row, then rows to renew the backup
 * codes or turn the app off while it is on, or a button to the set-up screen while it is off.
 * Renewing and turning off share one `useConfirmedWrite`, so its error text and its sheet are
 * drawn once for both. New codes go from the write's `onDone` into a kept value, and the codes
 * sheet is open for as long as that value isn't null.
 */
import { router } from "expo-router";
import { regenerateBackupCodes, totpDisable } from "../../api/auth";
import { AppText } from "../../components/AppText";
import { Badge } from "../../components/Badge";
import { BottomSheet } from "../../components/BottomSheet";
import { Button } from "../../components/Button";
import { ErrorNote } from "../../components/ErrorNote";
import { ListItem } from "../../components/ListItem";
import { useMe } from "../../hooks/useActiveLink";
import { useKept, useReopensAfterLock } from "../../hooks/useKept";
import { useT } from "../../i18n/language";
import { PATHS } from "../../lib/paths";
import { invalidate } from "../../lib/queryCache";
import { forgetKept } from "../../session/keptWork";
import { BackupCodes } from "../authenticator/BackupCodes";
import { useConfirmedWrite } from "../stepUp/useConfirmedWrite";

/**
 * Names the kept codes both where they are stored and where Done forgets them. The two must match,
 * because forgetting the value is the only thing here that closes the sheet.
 */
const KEPT_KEY = "backupCodes";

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
  // Undefined until the account has loaded. The checks below tell that from false, so neither a
  // badge, the two rows nor the set-up button shows before the answer is known.
  const isOn = useMe().data?.account.mfaEnabled;
  const { confirm, text, sheet } = useConfirmedWrite();
  // The codes are written down in another app, so they outlast the lock.
  const [codes, changeCodes] = useKept<string[] | null>(KEPT_KEY, null);
  useReopensAfterLock(codes !== null);
  // Nothing opens the sheet directly: storing the codes makes `codes` non-null, and that shows it.
  const renewCodes = (): void =>
    confirm(regenerateBackupCodes(), {
      onDone: ({ backupCodes }) => changeCodes(() => backupCodes),
    });
  // `isOn` is read from the account data, so that has to be fetched again before the rows can
  // change to off.
  const turnOff = (): void => confirm(totpDisable(), { onDone: () => invalidate("me") });

  return (
    <>
      <ErrorNote text={text()} />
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
      {sheet}
      <NewCodesSheet codes={codes} onDone={() => forgetKept(KEPT_KEY)} />
    </>
  );
}

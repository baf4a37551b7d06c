/*
 * Offers a PDF for download or sharing from a bottom sheet. `DocActions` draws the menu, and
 * `useDocAction` runs the chosen action, tracks which one is busy and holds the error. Download
 * starts at once; Share first looks up a stored flag and shows a warning unless the person has
 * turned it off. Success closes the sheet through `onClose`, while a failure leaves it open with a
 * message.
 */
import AsyncStorage from "@react-native-async-storage/async-storage";
import { useState } from "react";
import { useBusy } from "../hooks/useBusy";
import { useT } from "../i18n/language";
import { type AddressSource, type DocRef, download, share } from "../lib/documents";
import { useTheme } from "../theme/ThemeProvider";
import { AppText } from "./AppText";
import { BottomSheet } from "./BottomSheet";
import { Button } from "./Button";
import { Checkbox } from "./Checkbox";
import { ErrorLine } from "./ErrorLine";
import { Footnote } from "./Footnote";
import { IconTile } from "./IconTile";
import { Column } from "./Stack";
import { Touchable } from "./Touchable";

export interface DocActionsProps {
  visible: boolean;
  onClose: () => void;
  /**
   * While this or `docRef` is missing, an action does not start.
   */
  linkId: string | null;
  docRef: DocRef | null;
  title: string;
  /** Gets a translated message after a download. */
  onResult?: (message: string) => void;
  fetchUrl?: AddressSource;
}

/**
 * The keys also form the `Action` type and serve as icon names in the rows, so a new action needs
 * a matching icon.
 */
const ACTIONS = { download, share };
/**
 * Holds "1" once the person has asked not to be warned again.
 */
const WARNED_KEY = "qv.shareWarned";

type Action = keyof typeof ACTIONS;

interface ActionRowProps {
  action: Action;
  /**
   * The running action, or null. Either one disables both rows, but the progress note appears in
   * its own row.
   */
  busy: Action | null;
  onPress: () => void;
}

function ActionRow({ action, busy, onPress }: ActionRowProps) {
  const t = useT();
  const { space } = useTheme();
  return (
    <Touchable
      disabled={busy !== null}
      onPress={() => onPress()}
      style={{
        flexDirection: "row",
        alignItems: "center",
        gap: space.scale[12],
        minHeight: space.scale[56],
      }}
    >
      <IconTile icon={action} />
      <AppText variant="bodyBold" style={{ flex: 1 }}>
        {t(action === "share" ? "payslips.share" : "payslips.downloadPdf")}
      </AppText>
      {busy === action && <Footnote>{t("payslips.preparingDownload")}</Footnote>}
    </Touchable>
  );
}

function ShareWarning() {
  const t = useT();
  const { space } = useTheme();
  return (
    <Column gap={12} center style={{ paddingVertical: space.scale[8] }}>
      <IconTile icon="alert" tone="amber" />
      <AppText role="heading" variant="sheetTitle" center>
        {t("payslips.shareWarningTitle")}
      </AppText>
      <AppText color="text2" center>
        {t("payslips.shareWarningBody")}
      </AppText>
    </Column>
  );
}

function useDocAction({ linkId, docRef, fetchUrl, onResult, onClose }: DocActionsProps) {
  const t = useT();
  // Stays set after the action ends, so it counts as busy only together with `isBusy`.
  const [lastAction, setLastAction] = useState<Action | null>(null);
  const [error, setError] = useState("");
  const [isBusy, run] = useBusy();
  function start(action: Action): void {
    if (!linkId || !docRef) return;
    run(async () => {
      setLastAction(action);
      setError("");
      try {
        // If this throws, the steps below are skipped: no message and no `onClose`.
        await ACTIONS[action](linkId, docRef, { fetchUrl });
        if (action === "download") onResult?.(t("payslips.downloadSaved"));
        onClose();
      } catch {
        setError(t("payslips.downloadFailed"));
      }
    });
  }
  return { start, busy: isBusy ? lastAction : null, error, clearError: () => setError("") };
}

/** Download and Share for a PDF. The share warning replaces the menu in the same sheet. */
export function DocActions(props: DocActionsProps) {
  const { visible, onClose, title } = props;
  const t = useT();
  const { start, busy, error, clearError } = useDocAction(props);
  const [warn, setWarn] = useState(false);
  const [dontShow, setDontShow] = useState(false);
  const [wasVisible, setWasVisible] = useState(visible);
  // Resets during render, so that a reopened sheet starts at the menu with no old error. Updating
  // `wasVisible` makes the next pass skip this block; without it React would render in a loop.
  // Nothing is reset on closing, which leaves the contents as they were.
  if (visible !== wasVisible) {
    setWasVisible(visible);
    if (visible) {
      setWarn(false);
      clearError();
    }
  }

  async function askToShare(): Promise<void> {
    clearError();
    // A failed read counts as not warned, so the warning is shown.
    const warned = await AsyncStorage.getItem(WARNED_KEY).catch(() => null);
    if (warned === "1") start("share");
    else setWarn(true);
  }

  function shareAnyway(): void {
    // Not awaited: sharing goes ahead even if the choice can't be saved, and then the warning
    // comes back next time.
    if (dontShow) AsyncStorage.setItem(WARNED_KEY, "1").catch(() => {});
    start("share");
  }

  return (
    <BottomSheet visible={visible} onClose={onClose} title={warn ? undefined : title} label={title}>
      {warn ? (
        <>
          <ShareWarning />
          <Checkbox
            label={t("payslips.shareWarningDontShow")}
            value={dontShow}
            onChange={setDontShow}
          />
          <ErrorLine text={error} />
          <Button label={t("payslips.shareContinue")} busy={busy !== null} onPress={shareAnyway} />
          <Button variant="text" label={t("payslips.cancel")} onPress={onClose} />
        </>
      ) : (
        <>
          <ActionRow action="download" busy={busy} onPress={() => start("download")} />
          <ActionRow action="share" busy={busy} onPress={() => void askToShare()} />
          <ErrorLine text={error} />
        </>
      )}
    </BottomSheet>
  );
}

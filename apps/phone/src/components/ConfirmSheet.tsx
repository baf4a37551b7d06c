/*
 * Asks the person to confirm or cancel one action in a bottom sheet. The caller owns the state: a
 * button press calls `onConfirm` or `onClose`, and nothing here changes `visible`. `destructive`
 * switches the icon, its tone, the confirm button and whether the sheet can be dismissed without a
 * button.
 */
import { useT } from "../i18n/language";
import { useTheme } from "../theme/ThemeProvider";
import { AppText } from "./AppText";
import { BottomSheet, type BottomSheetProps } from "./BottomSheet";
import { Button } from "./Button";
import type { IconName } from "./icons/icons";
import { IconTile } from "./IconTile";
import { Column } from "./Stack";

interface ConfirmSheetProps extends Pick<
  BottomSheetProps,
  "visible" | "onClose" | "onClosed" | "testID"
> {
  title: string;
  body?: string;
  /** Why the confirmed action failed. The sheet stays open, so that the person can try again. */
  error?: string;
  /**
   * Ignored when `destructive` is set, which shows the lock instead.
   */
  icon?: IconName;
  /** Names the action: never a bare "OK". */
  confirmLabel: string;
  cancelLabel?: string;
  onConfirm: () => void;
  /** A red button, and only the buttons close the sheet. */
  destructive?: boolean;
  /**
   * Goes to the confirm button alone, so Cancel can still be pressed while the action runs.
   */
  busy?: boolean;
}

export function ConfirmSheet({
  title,
  body,
  error,
  icon = "alert",
  confirmLabel,
  cancelLabel,
  onConfirm,
  destructive,
  busy,
  ...sheet
}: ConfirmSheetProps) {
  const { space } = useTheme();
  const t = useT();
  // `title` is both the sheet's label and the visible heading. `sheet` still holds `onClose`,
  // which the cancel button reuses.
  return (
    <BottomSheet {...sheet} label={title} dismissable={!destructive}>
      <Column gap={12} center style={{ paddingVertical: space.scale[8] }}>
        <IconTile icon={destructive ? "lock" : icon} tone={destructive ? "rose" : "violet"} />
        <AppText role="heading" variant="sheetTitle" center>
          {title}
        </AppText>
        {Boolean(body) && (
          <AppText color="text2" center>
            {body}
          </AppText>
        )}
        {Boolean(error) && (
          <AppText role="alert" variant="label" color="err" center>
            {error}
          </AppText>
        )}
      </Column>
      {destructive ? (
        <Button variant="destructive" label={confirmLabel} disabled={busy} onPress={onConfirm} />
      ) : (
        <Button label={confirmLabel} busy={busy} onPress={onConfirm} />
      )}
      <Button variant="text" label={cancelLabel ?? t("common.cancel")} onPress={sheet.onClose} />
    </BottomSheet>
  );
}

/*
 * Shows a centred failure message, with a retry button if the caller passes a handler. It grows to
 * fill its parent, which puts the message in the middle of the free space.
 */
import { useT } from "../i18n/language";
import { useTheme } from "../theme/ThemeProvider";
import { AppText } from "./AppText";
import { Button } from "./Button";
import { IconTile } from "./IconTile";
import { Column } from "./Stack";

export interface ErrorStateProps {
  /** A translated text, never an exception's own. */
  message?: string;
  /**
   * Without it there is no button.
   */
  onRetry?: () => void;
}

/**
 * The general message stands in for a missing `message`, not for an empty one.
 */
export function ErrorState({ message, onRetry }: ErrorStateProps) {
  const { space } = useTheme();
  const t = useT();
  return (
    <Column
      gap={12}
      center
      style={{ flexGrow: 1, justifyContent: "center", padding: space.scale[24] }}
    >
      <IconTile icon="alert" tone="amber" />
      <AppText role="alert" center>
        {message ?? t("common.somethingWrong")}
      </AppText>
      {onRetry && <Button variant="soft" label={t("common.retry")} onPress={onRetry} />}
    </Column>
  );
}

import { useTheme } from "../theme/ThemeProvider";
import { AppText } from "./AppText";
import { Touchable } from "./Touchable";

interface RowActionProps {
  label: string;
  /** Starts with the label, and says which row is meant. */
  accessibleName?: string;
  onPress: () => void;
  testID?: string;
}

/** Ends what a row stands for. It goes into the row's `action`. */
export function RowAction({ label, accessibleName, onPress, testID }: RowActionProps) {
  const { space } = useTheme();
  return (
    <Touchable
      testID={testID}
      aria-label={accessibleName}
      hitSlop={space.scale[8]}
      style={{ padding: space.scale[8] }}
      onPress={() => onPress()}
    >
      <AppText variant="link" color="rose">
        {label}
      </AppText>
    </Touchable>
  );
}

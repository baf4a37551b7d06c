import type { ViewStyle } from "react-native";
import { useTheme } from "../theme/ThemeProvider";
import { AppText } from "./AppText";
import { Touchable } from "./Touchable";

interface TextLinkProps {
  label: string;
  onPress: () => void;
  align?: ViewStyle["alignSelf"];
  disabled?: boolean;
}

/** A minor action, drawn as a link. */
export function TextLink({ label, onPress, align = "center", disabled }: TextLinkProps) {
  const { size } = useTheme();
  return (
    <Touchable
      disabled={disabled}
      onPress={() => onPress()}
      style={{ alignSelf: align, minHeight: size.touch, justifyContent: "center" }}
    >
      <AppText variant="link" color="accent" center>
        {label}
      </AppText>
    </Touchable>
  );
}

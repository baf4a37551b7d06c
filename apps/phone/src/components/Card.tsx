/*
 * Draws a view with the shared card look, padded unless told otherwise. The caller's style comes
 * last and so wins over the card's own.
 */
import { View, type ViewProps } from "react-native";
import { useTheme } from "../theme/ThemeProvider";
import { cardStyle } from "./surfaces";

/**
 * A negative top margin does this, so the content after the card moves up with it.
 */
interface CardProps extends ViewProps {
  /** Rides up over the brand band. */
  lift?: boolean;
  padded?: boolean;
}

export function Card({ lift, padded = true, style, ...props }: CardProps) {
  const theme = useTheme();
  const { space } = theme;
  return (
    <View
      {...props}
      style={[
        cardStyle(theme),
        padded && { padding: space.cardPad },
        lift && { marginTop: -space.lift },
        style,
      ]}
    />
  );
}

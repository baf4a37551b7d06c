import { View } from "react-native";
import { useTheme } from "../theme/ThemeProvider";
import { Row } from "./Stack";

const DOT_SIZE = 12;

export function PinDots({ count = 6, filled = 0 }: { count?: number; filled?: number }) {
  const { colors, radius, border } = useTheme();
  const dot = {
    width: DOT_SIZE,
    height: DOT_SIZE,
    borderRadius: radius.pill,
    borderWidth: border.hairline,
  };
  return (
    <Row
      gap={16}
      accessible
      role="img"
      aria-label={`${filled} / ${count}`}
      style={{ justifyContent: "center" }}
    >
      {Array.from({ length: count }, (_, index) => (
        <View
          key={index}
          style={[
            dot,
            index < filled
              ? { backgroundColor: colors.text1, borderColor: colors.text1 }
              : { borderColor: colors.text2 },
          ]}
        />
      ))}
    </Row>
  );
}

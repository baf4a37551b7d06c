import { View } from "react-native";
import { useTheme } from "../theme/ThemeProvider";
import { AppText } from "./AppText";
import { Row } from "./Stack";

interface KeyValueRowProps {
  label: string;
  value: string;
  /** A total. */
  strong?: boolean;
  /** The colour of a dot before the label. */
  swatch?: string;
  testID?: string;
}

const SWATCH_SIZE = 10;
/** A long text wraps rather than pushing its label out. */
const MAX_VALUE_WIDTH = "70%";

/** The label is cut before the value is. */
export function KeyValueRow({ label, value, strong, swatch, testID }: KeyValueRowProps) {
  const { space, radius } = useTheme();
  return (
    <Row testID={testID} gap={12} style={{ minHeight: space.scale[40] }}>
      <Row fill gap={10}>
        {Boolean(swatch) && (
          <View
            style={{
              width: SWATCH_SIZE,
              height: SWATCH_SIZE,
              borderRadius: radius.pill,
              backgroundColor: swatch,
            }}
          />
        )}
        <AppText
          weight={strong ? 700 : 400}
          color={strong ? "text1" : "text2"}
          lines={2}
          style={{ flex: 1 }}
        >
          {label}
        </AppText>
      </Row>
      <AppText variant="bodyBold" tabular style={{ maxWidth: MAX_VALUE_WIDTH, textAlign: "right" }}>
        {value}
      </AppText>
    </Row>
  );
}

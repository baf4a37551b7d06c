import { View } from "react-native";
import { useTheme } from "../theme/ThemeProvider";
import { AppText } from "./AppText";
import { Footnote } from "./Footnote";
import { Row } from "./Stack";

interface KeyValueRowProps {
  label: string;
  /** Small, below the label. */
  detail?: string;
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
export function KeyValueRow({ label, detail, value, strong, swatch, testID }: KeyValueRowProps) {
  const { space, radius } = useTheme();
  return (
    <Row
      testID={testID}
      gap={12}
      style={{ minHeight: space.scale[40], paddingVertical: space.scale[4] }}
    >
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
        <View style={{ flex: 1 }}>
          <AppText weight={strong ? 700 : 400} color={strong ? "text1" : "text2"} lines={2}>
            {label}
          </AppText>
          {detail ? <Footnote>{detail}</Footnote> : null}
        </View>
      </Row>
      <AppText variant="bodyBold" tabular style={{ maxWidth: MAX_VALUE_WIDTH, textAlign: "right" }}>
        {value}
      </AppText>
    </Row>
  );
}

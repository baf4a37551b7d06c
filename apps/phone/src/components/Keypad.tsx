import { View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useT } from "../i18n/language";
import type { TextKey } from "../i18n/translate";
import { useTheme } from "../theme/ThemeProvider";
import { AppText } from "./AppText";
import { Column, Row } from "./Stack";
import { Touchable } from "./Touchable";

interface KeypadProps {
  /** "0" to "9", or "." on the decimal keypad. */
  onKey: (key: string) => void;
  onDelete: () => void;
  variant?: "default" | "decimal";
  paddingBottom?: number;
  /** Inside a sheet, which gives the ground and the margins. */
  bare?: boolean;
}

const DELETE = "⌫";
const DIGIT_ROWS = [
  ["1", "2", "3"],
  ["4", "5", "6"],
  ["7", "8", "9"],
];
const KEYS = [...DIGIT_ROWS, ["", "0", DELETE]];
const KEYS_DECIMAL = [...DIGIT_ROWS, [".", "0", DELETE]];
const SPOKEN: Readonly<Record<string, TextKey>> = {
  [DELETE]: "common.deleteDigit",
  ".": "common.decimalPoint",
};

export function Keypad({ onKey, onDelete, variant, paddingBottom, bare }: KeypadProps) {
  const { space, colors, radius } = useTheme();
  const t = useT();
  const { scale } = space;
  const { bottom } = useSafeAreaInsets();
  const band = {
    backgroundColor: colors.surface2,
    paddingTop: scale[12],
    paddingHorizontal: space.screenX,
    paddingBottom: Math.max(paddingBottom ?? scale[36], bottom + scale[12]),
  };
  const place = { flex: 1, height: scale[48] };
  const keyStyle = [
    place,
    {
      justifyContent: "center",
      borderRadius: radius.key,
      backgroundColor: bare ? colors.surface2 : colors.surface,
    } as const,
  ];
  return (
    <Column gap={8} style={bare ? { paddingVertical: scale[4] } : band}>
      {(variant === "decimal" ? KEYS_DECIMAL : KEYS).map((row) => (
        <Row key={row.join()} gap={8}>
          {row.map((key) =>
            key ? (
              <Touchable
                key={key}
                aria-label={SPOKEN[key] ? t(SPOKEN[key]) : key}
                onPress={() => (key === DELETE ? onDelete() : onKey(key))}
                style={keyStyle}
              >
                <AppText variant="keyLabel" color={key === "." ? "accent" : "text1"} center>
                  {key}
                </AppText>
              </Touchable>
            ) : (
              <View key={key} style={place} />
            ),
          )}
        </Row>
      ))}
    </Column>
  );
}

/*
 * Draws numbers as a wrapping grid of equal cells and reports the pressed one. The caller supplies
 * the values, says which is selected and may rule some out through `isEnabled`. Nothing is stored
 * here, so the highlight follows `selected`.
 */
import { StyleSheet, View } from "react-native";
import { useTheme } from "../../theme/ThemeProvider";
import { AppText } from "../AppText";
import { GradientBackground } from "../GradientBackground";
import { Touchable } from "../Touchable";

interface PickerGridProps {
  values: readonly number[];
  columns: number;
  cellHeight: number;
  /**
   * If it isn't among `values`, no cell is highlighted.
   */
  selected: number;
  /**
   * Changes the text alone; `onPick` still gets the number, such as 3 for a cell that shows a
   * month's name.
   */
  labelOf?: (value: number) => string;
  isEnabled?: (value: number) => boolean;
  onPick: (value: number) => void;
}

/** Impossible values are disabled, never hidden. */
export function PickerGrid({
  values,
  columns,
  cellHeight,
  selected,
  labelOf = String,
  isEnabled,
  onPick,
}: PickerGridProps) {
  const { space, radius, colors, opacity } = useTheme();
  // The negative margin cancels the outer cells' padding, so the caller has to leave that much
  // room at the sides.
  return (
    <View style={{ flexDirection: "row", flexWrap: "wrap", marginHorizontal: -space.scale[4] }}>
      {values.map((value) => {
        const isSelected = value === selected;
        // Compared with false, so that without an `isEnabled` function every cell can be pressed.
        const isDisabled = isEnabled?.(value) === false;
        // For cells that aren't selected. A selected cell keeps its highlight and full opacity
        // even when it is disabled.
        const restingColor = isDisabled ? "text2" : "text1";
        // The width is rounded down to two decimals so that a full row never exceeds 100%. Seven
        // columns give 14.28% each, 99.96% together; rounded up to 14.29% they would come to
        // 100.03% and push the seventh cell onto the next row.
        return (
          <View
            key={value}
            style={{ width: `${Math.floor(10_000 / columns) / 100}%`, padding: space.scale[4] }}
          >
            <Touchable
              selected={isSelected}
              disabled={isDisabled}
              onPress={() => onPick(value)}
              style={[
                {
                  height: cellHeight,
                  justifyContent: "center",
                  borderRadius: radius.cell,
                  backgroundColor: isSelected ? colors.bm : colors.bg,
                },
                isSelected && { boxShadow: `0 2px 12px -4px ${colors.accent}` },
                isDisabled && !isSelected && { opacity: opacity.disabledCell },
              ]}
            >
              {isSelected && (
                <GradientBackground radius={radius.cell} style={[StyleSheet.absoluteFill]} />
              )}
              <AppText
                variant={isSelected ? "button" : "inputValue"}
                color={isSelected ? "onAccent" : restingColor}
                lines={1}
                center
                tabular
                maxFontSizeMultiplier={1.2}
              >
                {labelOf(value)}
              </AppText>
            </Touchable>
          </View>
        );
      })}
    </View>
  );
}

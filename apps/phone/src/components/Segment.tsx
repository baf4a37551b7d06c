/*
 * Draws the options side by side in a pill-shaped row and lifts the selected one with a lighter
 * ground, heavier text and a stronger colour. It keeps no selection of its own: a press hands the
 * option's key to `onChange`, and the highlight moves when the caller passes that key back as
 * `value`.
 */
import { useTheme } from "../theme/ThemeProvider";
import { AppText } from "./AppText";
import { Row } from "./Stack";
import { Touchable } from "./Touchable";

interface SegmentProps<Key extends string> {
  options: readonly { key: Key; label: string }[];
  value: Key | null | undefined;
  /** Also called for the option that is selected already. */
  onChange: (key: Key) => void;
  testIDPrefix?: string;
}

/** A choice among two or three. */
export function Segment<Key extends string>({
  options,
  value,
  onChange,
  testIDPrefix,
}: SegmentProps<Key>) {
  const { space, radius, colors } = useTheme();
  return (
    <Row
      gap={4}
      style={{
        padding: space.scale[4],
        borderRadius: radius.pill,
        backgroundColor: colors.surface2,
      }}
    >
      {options.map(({ key, label }) => {
        // With a `value` of null or undefined no key matches, so no option is highlighted.
        const isSelected = key === value;
        // Equal `flex` gives the options equal widths whatever their labels. The hit slop reaches
        // past them by the row's own padding, so a press on the rim above or below still counts.
        return (
          <Touchable
            key={key}
            testID={testIDPrefix && `${testIDPrefix}.${key}`}
            selected={isSelected}
            onPress={() => onChange(key)}
            hitSlop={{ top: space.scale[4], bottom: space.scale[4] }}
            style={[
              { flex: 1, paddingVertical: space.scale[8], borderRadius: radius.pill },
              isSelected && { backgroundColor: colors.surface },
            ]}
          >
            <AppText
              variant="sub"
              weight={isSelected ? 700 : 500}
              color={isSelected ? "text1" : "text2OnSurface2"}
              lines={1}
              center
            >
              {label}
            </AppText>
          </Touchable>
        );
      })}
    </Row>
  );
}

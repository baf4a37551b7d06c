/*
 * Draws a row of pills that scrolls sideways, one for each year passed in, and reports a press
 * through `onChoose`. It remembers no choice itself: the highlight moves only when the parent
 * passes the new year back as `active`.
 */
import { ScrollView } from "react-native";
import { AppText } from "../../components/AppText";
import { Touchable } from "../../components/Touchable";
import { taxYearWithSlash } from "../../lib/payPeriod";
import { useTheme } from "../../theme/ThemeProvider";

interface YearPillsProps {
  /**
   * Each year is also the key of its pill, so none may occur twice.
   */
  years: readonly string[];
  /**
   * Undefined leaves every pill without a highlight.
   */
  active: string | undefined;
  onChoose: (year: string) => void;
}

/** The tax years, on the brand band. */
export function YearPills({ years, active, onChoose }: YearPillsProps) {
  const { space, radius, colors, brand } = useTheme();
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      contentContainerStyle={{ gap: space.scale[8] }}
    >
      {years.map((year) => {
        // Compared in the raw form, such as 26-27; only the visible text goes through
        // `taxYearWithSlash`.
        const isActive = year === active;
        return (
          <Touchable
            key={year}
            selected={isActive}
            onPress={() => onChoose(year)}
            style={{
              paddingVertical: space.scale[10],
              paddingHorizontal: space.scale[18],
              borderRadius: radius.pill,
              backgroundColor: isActive ? colors.surface : brand.pillFill,
            }}
          >
            <AppText
              variant="sub"
              tabular
              weight={isActive ? 700 : 500}
              color={isActive ? "accent" : "onAccent"}
            >
              {taxYearWithSlash(year)}
            </AppText>
          </Touchable>
        );
      })}
    </ScrollView>
  );
}

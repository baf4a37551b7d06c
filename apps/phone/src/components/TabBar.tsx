/*
 * Draws the bottom navigation as equal-width tabs, each with an icon, a label and a dot that marks
 * the active one. The caller holds the active key and does the navigating: a press just reports
 * the tab's key through `onPress`.
 */
import { View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useTheme } from "../theme/ThemeProvider";
import { AppText } from "./AppText";
import { Icon } from "./Icon";
import type { IconName } from "./icons/icons";
import { Row } from "./Stack";
import { bottomBarStyle } from "./surfaces";
import { Touchable } from "./Touchable";

interface TabBarProps<Key extends string> {
  tabs: readonly { key: Key; label: string; icon: IconName }[];
  /**
   * When undefined, no tab is marked.
   */
  active: Key | undefined;
  /** Also called for the active tab. */
  onPress: (key: Key) => void;
}

export function TabBar<Key extends string>({ tabs, active, onPress }: TabBarProps<Key>) {
  const theme = useTheme();
  const { space, size, colors, radius } = theme;
  // The larger of the two, not their sum: an inset of 34 with a theme padding of 10 gives 34.
  // Without an inset the theme's padding still keeps the tabs off the edge.
  const paddingBottom = Math.max(useSafeAreaInsets().bottom, space.navPadBottom);
  return (
    <Row
      style={[
        bottomBarStyle(theme),
        { paddingTop: space.navPadTop, paddingHorizontal: space.navPadX, paddingBottom },
      ]}
    >
      {tabs.map(({ key, label, icon }) => {
        const isActive = key === active;
        // Kept as a colour name because the label takes the name, while the icon needs the value
        // looked up in `colors`.
        const color = isActive ? "accent" : "text2";
        // The dot is drawn for inactive tabs too, in a transparent colour, so that a tab keeps its
        // layout when it becomes active.
        return (
          <Touchable
            key={key}
            testID={`tab.${key}`}
            aria-label={label}
            selected={isActive}
            onPress={() => onPress(key)}
            style={{ flex: 1, minHeight: size.touch, gap: space.tabGap, alignItems: "center" }}
          >
            <Icon name={icon} color={colors[color]} />
            <AppText
              variant="tab"
              weight={isActive ? 700 : 500}
              color={color}
              lines={1}
              // Five whole names leave no room for larger text on a small phone.
              maxFontSizeMultiplier={1}
            >
              {label}
            </AppText>
            <View
              style={{
                width: size.navDot,
                height: size.navDot,
                borderRadius: radius.pill,
                backgroundColor: isActive ? colors.accent : "transparent",
              }}
            />
          </Touchable>
        );
      })}
    </Row>
  );
}

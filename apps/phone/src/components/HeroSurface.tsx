import { type ReactNode, useState } from "react";
import { Animated, type ScrollViewProps, View } from "react-native";
import { useTheme } from "../theme/ThemeProvider";
import { GradientBackground } from "./GradientBackground";
import { roundedTop, useStatusPadding } from "./surfaces";
import { type SurfaceProps, SurfaceScroll } from "./SurfaceScroll";
import { TitleRow, type TitleRowProps } from "./TitleRow";

interface HeroSurfaceProps<Item>
  extends SurfaceProps<Item>, Pick<TitleRowProps, "title" | "onBack" | "rightAction"> {
  /** Replaces the title row: the home's `<ShellHeader rowsOnly>`. */
  header?: ReactNode;
  /** The band's height below the header, at rest. */
  padFull?: number;
}

const PAD_MIN = 16;
/** Close to the height of the home header's second row, until the header has been measured. */
const ESTIMATED_EXTRA_HEIGHT = 56;
const PINNED = { position: "absolute", top: 0, left: 0, right: 0 } as const;

/** A screen whose first child, a `<Card lift>`, straddles the band. The band shrinks as the content scrolls. */
export function HeroSurface<Item>({
  title,
  onBack,
  rightAction,
  header,
  padFull,
  contentStyle,
  scrollProps,
  ...content
}: HeroSurfaceProps<Item>) {
  const theme = useTheme();
  const { space, size, colors } = theme;
  const statusPadding = useStatusPadding();
  const [scrollY] = useState(() => new Animated.Value(0));
  const [measuredHeight, setMeasuredHeight] = useState(0);

  const titleRowHeight = statusPadding + size.topbar;
  const headerHeight = header
    ? measuredHeight || titleRowHeight + ESTIMATED_EXTRA_HEIGHT
    : titleRowHeight;
  const pad = padFull ?? space.lift + space.sheetMarginTop;
  const bandHeight = scrollY.interpolate({
    inputRange: [0, Math.max(1, pad - PAD_MIN)],
    outputRange: [headerHeight + pad, headerHeight + PAD_MIN],
    extrapolate: "clamp",
  });
  const onScroll: ScrollViewProps["onScroll"] = (event) => {
    scrollY.setValue(event.nativeEvent.contentOffset.y);
    scrollProps?.onScroll?.(event);
  };

  return (
    <View style={{ flex: 1, backgroundColor: colors.bg }}>
      <Animated.View style={[PINNED, { height: bandHeight, pointerEvents: "none" }]}>
        <GradientBackground style={{ flex: 1 }} />
      </Animated.View>
      {/* Before the content, so that a screen reader meets it first; `zIndex` keeps it on top. */}
      <View
        onLayout={({ nativeEvent }) => setMeasuredHeight(nativeEvent.layout.height)}
        style={[
          PINNED,
          {
            zIndex: 1,
            paddingTop: statusPadding,
            paddingHorizontal: space.topX,
            pointerEvents: "box-none",
          },
        ]}
      >
        {header ?? <TitleRow title={title} onBack={onBack} rightAction={rightAction} />}
      </View>
      <View style={{ flex: 1, marginTop: headerHeight }}>
        <SurfaceScroll
          {...content}
          scrollProps={{ ...scrollProps, onScroll, scrollEventThrottle: 16 }}
          contentStyle={[
            roundedTop(theme),
            {
              marginTop: pad - space.sheetMarginTop,
              paddingTop: space.scale[16],
              backgroundColor: colors.bg,
            },
            contentStyle,
          ]}
        />
      </View>
    </View>
  );
}

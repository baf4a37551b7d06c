import type { ReactNode } from "react";
import { View } from "react-native";
import { useTheme } from "../theme/ThemeProvider";
import { roundedTop } from "./surfaces";
import { type SurfaceProps, SurfaceScroll } from "./SurfaceScroll";

interface ListSurfaceProps<Item> extends SurfaceProps<Item> {
  /** `<Header flat tall>` or `<ShellHeader flat>`. It doesn't scroll. */
  header: ReactNode;
}

export function ListSurface<Item>({ header, contentStyle, ...content }: ListSurfaceProps<Item>) {
  const theme = useTheme();
  const { space, colors } = theme;
  const rounded = { flex: 1, ...roundedTop(theme) };
  return (
    <>
      {header}
      {/* The outer fill draws the corners, because the inner clip can arrive a frame late on a cold start. */}
      <View style={[rounded, { marginTop: -space.sheetMarginTop, backgroundColor: colors.bg }]}>
        <View style={[rounded, { overflow: "hidden" }]}>
          <SurfaceScroll
            {...content}
            contentStyle={[{ paddingTop: space.sheetPadTop }, contentStyle]}
          />
        </View>
      </View>
    </>
  );
}

import { type ReactElement, type ReactNode, type Ref, useState } from "react";
import {
  FlatList,
  RefreshControl,
  ScrollView,
  type ScrollViewProps,
  type StyleProp,
  View,
  type ViewStyle,
} from "react-native";
import type { Reloadable } from "../hooks/useQuery";
import { useTheme } from "../theme/ThemeProvider";
import { ReloadFailed } from "./ReloadFailed";

/** Rows that may be many. Only those near the screen are drawn; they follow the surface's `children`. */
export interface LongList<Item> {
  items: readonly Item[];
  keyOf: (item: Item) => string;
  renderItem: (item: Item) => ReactElement;
  footer?: ReactNode;
  onEndReached?: () => void;
}

export interface SurfaceProps<Item> {
  children?: ReactNode;
  list?: LongList<Item>;
  contentStyle?: StyleProp<ViewStyle>;
  /** Not set when there is a `list`. */
  scrollRef?: Ref<ScrollView>;
  scrollProps?: ScrollViewProps;
  /** What the surface shows. Enables pull-to-refresh, and a strip below the content says when a reload failed. */
  query?: Reloadable;
}

function useRefreshControl(query: Reloadable | undefined) {
  const { colors } = useTheme();
  const [isRefreshing, setIsRefreshing] = useState(false);
  if (!query) return undefined;
  const { refetch } = query;
  async function refresh(): Promise<void> {
    setIsRefreshing(true);
    await refetch();
    setIsRefreshing(false);
  }
  return (
    <RefreshControl
      refreshing={isRefreshing}
      onRefresh={() => void refresh()}
      tintColor={colors.text2}
      colors={[colors.accent]}
    />
  );
}

/** The scrolling content of `ListSurface` and `HeroSurface`. */
export function SurfaceScroll<Item>({
  children,
  list,
  contentStyle,
  scrollRef,
  scrollProps,
  query,
}: SurfaceProps<Item>) {
  const { space } = useTheme();
  const shared = {
    showsVerticalScrollIndicator: false,
    keyboardShouldPersistTaps: "handled",
    refreshControl: useRefreshControl(query),
    // On the web a keyboard can scroll the area only if it can take the focus.
    tabIndex: 0,
    ...scrollProps,
    contentContainerStyle: [
      { flexGrow: 1, paddingHorizontal: space.screenX, paddingBottom: space.scale[16] },
      !list && { gap: space.sheetGap },
      contentStyle,
    ],
  } satisfies ScrollViewProps;
  const spaced = { gap: space.sheetGap, paddingBottom: space.sheetGap };
  return (
    <>
      {list ? (
        <FlatList
          {...shared}
          data={list.items}
          keyExtractor={list.keyOf}
          renderItem={({ item }) => <View style={spaced}>{list.renderItem(item)}</View>}
          ListHeaderComponent={children ? <View style={spaced}>{children}</View> : null}
          ListFooterComponent={list.footer ? <View style={spaced}>{list.footer}</View> : null}
          onEndReached={list.onEndReached}
          initialNumToRender={12}
          windowSize={5}
        />
      ) : (
        <ScrollView ref={scrollRef} {...shared}>
          {children}
        </ScrollView>
      )}
      <ReloadFailed query={query} />
    </>
  );
}

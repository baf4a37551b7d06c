/*
 * Shows notifications as a banner that slides in from the top, one at a time. enqueueBanner hands
 * an item to the mounted InAppBanner, which queues it and renders the front one in a Banner. There
 * useSlide runs the entrance, the timeout and the exit, whether the exit comes from the timer, a
 * swipe or a tap. Only when the exit animation has ended does onGone take the item off the queue,
 * which brings up the next.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { Animated, PanResponder, Platform, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { AppText } from "../../components/AppText";
import { Badge } from "../../components/Badge";
import { IconTile } from "../../components/IconTile";
import { Column } from "../../components/Stack";
import { cardStyle } from "../../components/surfaces";
import { Touchable } from "../../components/Touchable";
import { createListeners } from "../../lib/listeners";
import { useTheme } from "../../theme/ThemeProvider";
import { toneColors } from "../../theme/tokens";
import { bannerLook } from "./notificationLook";

export interface BannerItem {
  /** An item whose id is in the queue already is ignored. */
  id: string;
  type: string;
  title: string;
  text?: string;
  time?: string;
  onPress?: () => void;
}

const AUTO_DISMISS_MS = 4_500;
const EXIT_MS = 180;
const HIDDEN_Y = -160;
/**
 * Distances are negative because up is negative. The first is where a drag starts to count as a
 * swipe, the second is how far it must have gone at release: let go at -20 and the banner stays,
 * at -25 it leaves.
 */
const SWIPE = { start: -6, dismiss: -24 };
/**
 * The web has no native animation driver.
 */
const useNativeDriver = Platform.OS !== "web";

const arrivals = createListeners<[BannerItem]>();

/** The item is lost if the signed-in shell isn't shown. */
export const enqueueBanner = arrivals.emit;

/** Slides in, and calls `onGone` once after it has slid out again. */
function useSlide(onGone: () => void) {
  const [y] = useState(() => new Animated.Value(HIDDEN_Y));
  const [isLeaving, setIsLeaving] = useState(false);
  const [swipe] = useState(() =>
    PanResponder.create({
      // Captured before the Touchable inside gets it, so a swipe doesn't end as a tap. The upward
      // movement must also outweigh the sideways one: dx 5 with dy -9 is taken, dx 12 with dy -9
      // isn't.
      onMoveShouldSetPanResponderCapture: (_, { dx, dy }) =>
        dy < SWIPE.start && Math.abs(dy) > Math.abs(dx),
      onPanResponderRelease: (_, { dy }) => dy < SWIPE.dismiss && setIsLeaving(true),
    }),
  );
  // The parent passes a new onGone on every render. As a dependency of the effect below it would
  // restart the entrance and the timer each time another item joins the queue.
  const reportGone = useEffectEvent(onGone);

  useEffect(() => {
    // Setting isLeaving runs the effect again, and its cleanup has cleared the timer by then. So
    // the exit starts once, however it was asked for.
    if (isLeaving)
      return Animated.timing(y, { toValue: HIDDEN_Y, duration: EXIT_MS, useNativeDriver }).start(
        () => reportGone(),
      );
    Animated.spring(y, { toValue: 0, bounciness: 6, useNativeDriver }).start();
    const timer = setTimeout(() => setIsLeaving(true), AUTO_DISMISS_MS);
    return () => clearTimeout(timer);
  }, [isLeaving, y]);

  return { y, swipe, isLeaving, dismiss: () => setIsLeaving(true) };
}

function Banner({
  item,
  waiting,
  onGone,
}: {
  item: BannerItem;
  waiting: number;
  onGone: () => void;
}) {
  const theme = useTheme();
  const { scale, screenX } = theme.space;
  const top = Math.max(useSafeAreaInsets().top, scale[8]);
  const { y, swipe, isLeaving, dismiss } = useSlide(onGone);
  const { icon, tone, isImportant } = bannerLook(item.type);
  const stripe = {
    position: "absolute",
    top: 0,
    bottom: 0,
    left: 0,
    width: scale[4],
    backgroundColor: toneColors(theme)[tone].fg,
  } as const;

  function open(): void {
    // The banner can still be pressed while it slides out. Such a press must not open the item a
    // second time, and the repeated dismiss changes nothing.
    if (!isLeaving) item.onPress?.();
    dismiss();
  }

  return (
    <Animated.View
      {...swipe.panHandlers}
      testID="shell.banner"
      aria-live="polite"
      style={{
        position: "absolute",
        top,
        left: screenX,
        right: screenX,
        transform: [{ translateY: y }],
      }}
    >
      {waiting > 0 && (
        <View
          style={[
            cardStyle(theme),
            {
              position: "absolute",
              left: scale[12],
              right: scale[12],
              bottom: -scale[8],
              height: scale[20],
            },
          ]}
        />
      )}
      <Touchable
        onPress={open}
        pressedOpacity={1}
        style={[
          cardStyle(theme),
          {
            flexDirection: "row",
            alignItems: "center",
            gap: scale[12],
            padding: scale[12],
            overflow: "hidden",
          },
        ]}
      >
        {isImportant && <View style={stripe} />}
        <IconTile icon={icon} tone={tone} />
        <Column fill>
          <AppText variant="bodyBold" lines={1}>
            {item.title}
          </AppText>
          {Boolean(item.text) && (
            <AppText variant="bodySmall" color="text2" lines={1}>
              {item.text}
            </AppText>
          )}
        </Column>
        {Boolean(item.time) && (
          <AppText variant="status" color="text2">
            {item.time}
          </AppText>
        )}
        {waiting > 0 && (
          <View>
            <Badge tone="violet" label={`+${waiting}`} />
          </View>
        )}
      </Touchable>
    </Animated.View>
  );
}

/** Notifications that arrive while the app is open, one at a time. */
export function InAppBanner() {
  const [queue, setQueue] = useState<BannerItem[]>([]);
  // The listener is added once, so it has to work from the queue passed to the updater; one
  // captured here would stay empty. A repeated id returns the same array and causes no change, but
  // it is accepted again after its banner has gone.
  useEffect(
    () =>
      arrivals.add((item) =>
        setQueue((now) => (now.some(({ id }) => id === item.id) ? now : [...now, item])),
      ),
    [],
  );
  // The front item stays in the queue while it is shown, hence the minus one for those waiting.
  // Keying by id gives the next item a fresh Banner, with its own start position and full display
  // time.
  const [front] = queue;
  if (!front) return null;
  return (
    <Banner
      key={front.id}
      item={front}
      waiting={queue.length - 1}
      onGone={() => setQueue((now) => now.filter((item) => item !== front))}
    />
  );
}

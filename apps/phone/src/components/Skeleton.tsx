/*
 * Draws a placeholder block that pulses between dim and full opacity while content loads. The
 * pulse waits for the system's reduced-motion setting; if motion is to be reduced, the block stays
 * dim.
 */
import { useEffect, useState } from "react";
import {
  AccessibilityInfo,
  Animated,
  type DimensionValue,
  Easing,
  Platform,
  type StyleProp,
  type ViewStyle,
} from "react-native";
import { useTheme } from "../theme/ThemeProvider";

interface SkeletonProps {
  width?: DimensionValue;
  height?: number;
  radius?: number;
  style?: StyleProp<ViewStyle>;
}

/**
 * Both the resting opacity and the low end of the pulse, so the block doesn't jump when the
 * animation starts.
 */
const DIM = 0.6;
const STEP = {
  duration: 600,
  easing: Easing.inOut(Easing.ease),
  useNativeDriver: Platform.OS !== "web",
};

export function Skeleton({ width = "100%", height = 16, radius, style }: SkeletonProps) {
  const theme = useTheme();
  // The initialiser function creates one animated value per mount, which later renders reuse.
  const [opacity] = useState(() => new Animated.Value(DIM));

  useEffect(() => {
    // One round goes from 0.6 to 1 and back in 1200 ms, ending where the next begins.
    const steps = [1, DIM].map((toValue) => Animated.timing(opacity, { ...STEP, toValue }));
    const pulse = Animated.loop(Animated.sequence(steps));
    let isMounted = true;
    async function startPulse(): Promise<void> {
      // The block may unmount during the wait. Without the `isMounted` check, a loop would then
      // start after the cleanup that should stop it.
      if (!(await AccessibilityInfo.isReduceMotionEnabled()) && isMounted) pulse.start();
    }
    void startPulse();
    return () => {
      isMounted = false;
      pulse.stop();
    };
  }, [opacity]);

  return (
    <Animated.View
      aria-busy
      style={[
        {
          width,
          height,
          opacity,
          borderRadius: radius ?? theme.radius.skeleton,
          backgroundColor: theme.colors.surface2,
        },
        style,
      ]}
    />
  );
}

import { useIsFocused, useNavigation } from "expo-router";
import { useEffect, useEffectEvent } from "react";
import { BackHandler, Platform } from "react-native";

/** While `isActive`, Android's Back calls `onBack` instead of leaving the screen, and the iOS back swipe is off. */
export function useBackAction(isActive: boolean, onBack: () => void): void {
  const navigation = useNavigation();
  const applies = useIsFocused() && isActive;
  const handleBack = useEffectEvent(onBack);
  useEffect(() => {
    if (!applies) return undefined;
    if (Platform.OS !== "android") {
      navigation.setOptions({ gestureEnabled: false });
      return () => navigation.setOptions({ gestureEnabled: true });
    }
    const subscription = BackHandler.addEventListener("hardwareBackPress", () => {
      handleBack();
      return true;
    });
    return () => subscription.remove();
  }, [applies, navigation]);
}

import { useWindowDimensions } from "react-native";

const SHORT_HEIGHT = 700;

/** True on a phone where a keypad leaves little room above it. */
export const useIsShort = (): boolean => useWindowDimensions().height < SHORT_HEIGHT;

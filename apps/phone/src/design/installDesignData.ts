import { LogBox } from "react-native";
import { setMockAdapter } from "../api/transport";
import { cannedData } from "./cannedData";

/** The design build answers every call from canned data, and opens no network. */
export function installDesignData(): void {
  setMockAdapter(({ route }) => Promise.resolve({ data: cannedData(route) }));
  LogBox.ignoreAllLogs();
}

import type { FileAddress } from "@quorvex/contracts/api/mobile/shared";
import { useState } from "react";
import { Linking } from "react-native";
import { useT } from "../i18n/language";
import { errorText } from "../lib/errorText";
import { useBusy } from "./useBusy";

/** Opens a file of the object store outside the app. Its presigned address needs no token. */
export function useOpenFile() {
  const t = useT();
  const [error, setError] = useState("");
  const [isBusy, run] = useBusy();
  function open(getAddress: () => Promise<FileAddress>): void {
    run(async () => {
      setError("");
      try {
        await Linking.openURL((await getAddress()).url);
      } catch (failure) {
        setError(errorText(failure, t));
      }
    });
  }
  return { open, isBusy, error };
}

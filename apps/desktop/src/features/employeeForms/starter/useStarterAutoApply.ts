import { useEffect, useEffectEvent, useRef } from "react";
import { type StarterDecision, starterResult } from "./starterChecks.ts";
import type { StarterValue } from "./starterValue.ts";

/** Calls `apply` once for each new tax code and basis that the starter rule gives while enabled. */
export function useStarterAutoApply(
  value: StarterValue,
  startDate: string,
  payFreq: string,
  enabled: boolean,
  apply: (decision: StarterDecision) => void,
) {
  const result = starterResult(value, startDate, payFreq);
  const pair = result?.ok ? `${result.taxCode}|${result.basisNonCumulative}` : "";
  const applied = useRef("");
  const applyResult = useEffectEvent(() => result?.ok && apply(result));

  useEffect(() => {
    if (!enabled) {
      // The form's code may change while this is off, so the same result is new again afterwards.
      applied.current = "";
    } else if (pair !== "" && pair !== applied.current) {
      applied.current = pair;
      applyResult();
    }
  }, [enabled, pair]);

  return result;
}

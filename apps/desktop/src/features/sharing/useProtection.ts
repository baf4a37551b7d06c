import type { Delivery } from "@quorvex/contracts/api/emails";
import type { PublicLinkKind } from "@quorvex/contracts/publicLink";
import { hasChanges } from "@quorvex/ui/changedValues.ts";
import { useState } from "react";
import { publicLinksAPI } from "../../shared/api/services/documents.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { defaultChoice, type ProtectionChoice, protectionValid } from "./protection.ts";

/** What the server allows for a resource, and what the sender has chosen. An empty id asks for nothing. */
export function useProtection(
  kind: PublicLinkKind,
  resourceId: string,
  delivery: Delivery = "link",
) {
  const options = useLoad(() => publicLinksAPI.options(kind, resourceId), [kind, resourceId], {
    enabled: resourceId !== "",
  });
  const [chosen, setChoice] = useState<ProtectionChoice>();
  const [wasChecked, setChecked] = useState(false);
  const choice = chosen ?? defaultChoice(options.data);
  const isValid = protectionValid(options.data, choice, delivery);

  /** Call it on submit: from then on the fields show what is missing. */
  function check(): boolean {
    setChecked(true);
    return isValid;
  }

  return {
    options,
    delivery,
    choice,
    setChoice,
    check,
    showsProblem: wasChecked && !isValid,
    isChanged: hasChanges(choice, defaultChoice(options.data)),
  };
}

export type Protection = ReturnType<typeof useProtection>;

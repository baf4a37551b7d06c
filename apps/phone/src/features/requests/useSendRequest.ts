import type { NewRequest } from "@quorvex/contracts/api/mobile/requests";
import { router, useNavigation } from "expo-router";
import { useState } from "react";
import type { TextInput } from "react-native";
import { errorOf } from "../../api/apiError";
import { createRequest } from "../../api/requests";
import { useBusy } from "../../hooks/useBusy";
import { useT } from "../../i18n/language";
import { errorText } from "../../lib/errorText";
import { PATHS } from "../../lib/paths";
import { forgetKept } from "../../session/keptWork";
import { fieldErrorKey } from "./fieldErrors";
import { showWritten } from "./requestData";

/** Codes by field path. */
export type FieldCodes = Record<string, string>;

const focusInput = (input: TextInput | null): void => input?.focus();

/**
 * Sends a form as a request, forgets what was kept of it, and replaces it with the new request's screen.
 * `fields` are the field paths that the form can show an error under, from top to bottom.
 */
export function useSendRequest(
  keptKey: string,
  fields: readonly string[],
  onRefused?: (codes: FieldCodes) => void,
) {
  const t = useT();
  const navigation = useNavigation();
  const [isBusy, run] = useBusy();
  const [codes, setCodes] = useState<FieldCodes>({});
  const [failure, setFailure] = useState("");

  function refuse(found: FieldCodes): void {
    setFailure("");
    setCodes(found);
    onRefused?.(found);
  }

  function send(body: NewRequest): void {
    run(async () => {
      setCodes({});
      setFailure("");
      try {
        const { request } = await createRequest(body);
        forgetKept(keptKey);
        showWritten(body.linkId, request);
        // The person may have left meanwhile; another screen must not be replaced.
        if (navigation.isFocused()) router.replace(`${PATHS.requests}/${request.id}`);
      } catch (error) {
        const refused = errorOf(error).fields ?? {};
        if (Object.keys(refused).length > 0) refuse(refused);
        else setFailure(errorText(error, t));
      }
    });
  }

  function errorAt(field: string): string | undefined {
    const code = codes[field];
    return code && t(fieldErrorKey(field, code));
  }

  const firstWrong = fields.find((field) => codes[field]);
  const unplaced = Object.keys(codes).find((field) => !fields.includes(field));
  return {
    send,
    /** Shows errors that the form found itself. */
    refuse,
    isBusy,
    errorAt,
    /** Props for a text field: its error, and the focus if it is the first wrong one. */
    inputAt: (field: string) => ({
      error: errorAt(field),
      ref: field === firstWrong ? focusInput : undefined,
    }),
    /** The line above the button: a failed send, or an error that has no field on the form. */
    formError: unplaced ? errorAt(unplaced) : failure,
  };
}

export type RequestSender = ReturnType<typeof useSendRequest>;

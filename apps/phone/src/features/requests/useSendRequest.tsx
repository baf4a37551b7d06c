import type { NewRequest } from "@quorvex/contracts/api/mobile/requests";
import type { ClientRequestDetail } from "@quorvex/contracts/serviceRequest";
import { router, useNavigation } from "expo-router";
import { useRef, useState } from "react";
import type { TextInput } from "react-native";
import { errorOf } from "../../api/apiError";
import { createRequest } from "../../api/requests";
import { openWrite } from "../../api/writes";
import { AppText } from "../../components/AppText";
import { BottomSheet } from "../../components/BottomSheet";
import { Button } from "../../components/Button";
import { useKept } from "../../hooks/useKept";
import { useWrite } from "../../hooks/useWrite";
import { useT } from "../../i18n/language";
import { PATHS } from "../../lib/paths";
import { forgetKept } from "../../session/keptWork";
import { addressErrors, fieldErrorKey } from "./fieldErrors";
import { isAsSent } from "./isAsSent";
import { showWritten } from "./requestData";

/** Codes by field path. */
export type FieldCodes = Record<string, string>;

const focusInput = (input: TextInput | null): void => input?.focus();

interface EarlierSheetProps {
  isOpen: boolean;
  onClose: () => void;
  /** After the sheet has closed. */
  onOpenIt: () => void;
  onSendToo: () => void;
}

/** Two requests can contradict each other, so the person decides. */
function EarlierSheet({ isOpen, onClose, onOpenIt, onSendToo }: EarlierSheetProps) {
  const t = useT();
  const chosen = useRef<(() => void) | null>(null);
  function choose(action: () => void): void {
    chosen.current = action;
    onClose();
  }
  return (
    <BottomSheet
      visible={isOpen}
      label={t("requests.earlierTitle")}
      onClose={onClose}
      onClosed={() => {
        const action = chosen.current;
        chosen.current = null;
        action?.();
      }}
    >
      <AppText role="heading" variant="sheetTitle" center>
        {t("requests.earlierTitle")}
      </AppText>
      <AppText color="text2" center>
        {t("requests.earlierText")}
      </AppText>
      <Button label={t("requests.earlierOpen")} onPress={() => choose(onOpenIt)} />
      <Button
        variant="soft"
        label={t("requests.earlierSendToo")}
        onPress={() => choose(onSendToo)}
      />
    </BottomSheet>
  );
}

/**
 * Sends a form as a request, forgets what was kept of it, and replaces it with the new request's screen. Draw `sheet`.
 * `fields` are the field paths that the form can show an error under, from top to bottom.
 */
export function useSendRequest(
  keptKey: string,
  fields: readonly string[],
  onRefused?: (codes: FieldCodes) => void,
) {
  const t = useT();
  const navigation = useNavigation();
  const writer = useWrite(keptKey);
  const [codes, setCodes] = useState<FieldCodes>({});
  /** What has arrived of an earlier version, and the corrected one, until the person has decided to send it too. */
  const [earlier, setEarlier] = useState<{ request: ClientRequestDetail; body: NewRequest }>();
  const [isAsking, setIsAsking] = useState(false);
  /** What an open write has sent; "" once it has sent two versions. */
  const [onlyVersion, changeVersion] = useKept(`${keptKey}:version`, "");

  function refuse(found: FieldCodes): void {
    writer.clearFailure();
    setCodes(found);
    onRefused?.(found);
  }

  function send(body: NewRequest): void {
    const wrong = addressErrors(body);
    if (wrong) return refuse(wrong);
    setCodes({});
    const version = JSON.stringify(body);
    const isCorrected = openWrite(keptKey) !== undefined && version !== onlyVersion;
    changeVersion(() => (isCorrected ? "" : version));
    writer.run({
      send: (clientId) => createRequest(body, clientId),
      isCurrent: ({ request }) => !isCorrected || isAsSent(request, body),
      onEarlier({ request }) {
        showWritten(body.linkId, request);
        setEarlier({ request, body });
        setIsAsking(true);
      },
      onDone({ request }) {
        forgetKept(keptKey);
        showWritten(body.linkId, request);
        // The person may have left meanwhile; another screen must not be replaced.
        if (navigation.isFocused()) router.replace(`${PATHS.requests}/${request.id}`);
      },
      onFailed(error) {
        const refused = errorOf(error).fields ?? {};
        if (Object.keys(refused).length > 0) refuse(refused);
      },
    });
  }

  function errorAt(field: string): string | undefined {
    const code = codes[field];
    return code && t(fieldErrorKey(field, code));
  }

  const firstWrong = fields.find((field) => codes[field]);
  const unplaced = Object.keys(codes).find((field) => !fields.includes(field));
  return {
    send(body: NewRequest): void {
      if (!earlier) return send(body);
      // The sheet was closed, or the person has looked at the earlier one and come back.
      setEarlier({ ...earlier, body });
      return setIsAsking(true);
    },
    /** Shows errors that the form found itself. */
    refuse,
    isBusy: writer.isBusy,
    errorAt,
    /** Props for a text field: its error, and the focus if it is the first wrong one. */
    inputAt: (field: string) => ({
      error: errorAt(field),
      ref: field === firstWrong ? focusInput : undefined,
    }),
    /** The line above the button: a failed send, or an error that has no field on the form. */
    formError: unplaced ? errorAt(unplaced) : writer.text(),
    sheet: (
      <EarlierSheet
        isOpen={isAsking}
        onClose={() => setIsAsking(false)}
        onOpenIt={() => router.push(`${PATHS.requests}/${earlier?.request.id ?? ""}`)}
        onSendToo={() => {
          setEarlier(undefined);
          if (earlier) send(earlier.body);
        }}
      />
    ),
  };
}

export type RequestSender = ReturnType<typeof useSendRequest>;

/** A browser gets no pushes, so the live channel's notifications take their place. */
import { getLang } from "../i18n/currentLang";
import { TRANSLATORS } from "../i18n/translate";
import { notificationTitle } from "../lib/notificationTitle";
import { onNotification } from "../lib/realtime";
import type * as Native from "./pushDevice";

/**
 * Keeps the native module's type, so callers need no branch for the browser. Without a token there
 * is nothing to register.
 */
export const pushDevice: typeof Native.pushDevice = {
  getToken: () => Promise.resolve(null),
  // Returns what onNotification returns as the unsubscribe function. The title is translated on
  // arrival, in the language of that moment, and absent references become empty strings.
  onReceived: (listener) =>
    onNotification(({ id, type, params, linkId, refKind, refId }) =>
      listener({
        title: notificationTitle({ type, params }, TRANSLATORS[getLang()]),
        body: null,
        data: {
          notificationId: id,
          type,
          linkId: linkId ?? "",
          refKind: refKind ?? "",
          refId: refId ?? "",
        },
      }),
    ),
  onTapped: () => () => {},
  takeTap: () => null,
};

/*
 * Shows switches for desktop pop-ups, their sound and each category, and saves every change at
 * once. The preferences live in the shared store: the first load fills it, the switches read from
 * it, and saves go through it. Saves are queued in a ref, so they reach the server in the order of
 * the clicks.
 */
import { PREFERENCE_CATEGORIES, type PreferenceChange } from "@quorvex/contracts/api/notifications";
import { Card } from "@quorvex/ui/Card";
import { DataView } from "@quorvex/ui/DataView";
import { Switch } from "@quorvex/ui/Switch";
import { toast } from "@quorvex/ui/toast.ts";
import { useRef } from "react";
import { toFailure } from "../../../shared/api/failure.ts";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { useLoad } from "../../../shared/hooks/useLoad.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { useAppDispatch, useAppSelector } from "../../../shared/state/hooks.ts";
import {
  fetchNotificationPrefs,
  saveNotificationPrefs,
} from "../../../shared/state/slices/notifications.ts";
import { texts } from "../texts.ts";

export function PopUpsCard() {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  // unwrap turns a rejected thunk into a thrown error. Without it, useLoad would take a failed
  // fetch for a success.
  const load = useLoad(() => dispatch(fetchNotificationPrefs()).unwrap(), []);
  // Read from the store rather than from load.data, which wouldn't change after a save.
  const stored = useAppSelector(({ notifications }) => notifications.prefs);
  // The end of the queue. A ref keeps it across renders without causing one, and the resolved
  // promise lets the first save start at once.
  const lastSave = useRef<Promise<unknown>>(Promise.resolve());

  // One after the other, because each answer holds all preferences.
  function save(change: PreferenceChange): Promise<unknown> {
    // If the user turns desktop off and then on again quickly, the second request waits for the
    // first answer. Side by side, an older answer arriving last could put back the old state. The
    // catch comes last so that the queue goes on after a failed save.
    lastSave.current = lastSave.current
      .then(() => dispatch(saveNotificationPrefs(change)).unwrap())
      .catch((error: unknown) => toast.error(serverErrorText(toFailure(error), t)));
    // Resolves even if the save failed, since the error has already been shown as a toast.
    return lastSave.current;
  }

  // Waits for this card's own load even if the store already holds preferences. Sound and
  // categories are disabled while desktop is off, but keep their stored values. A category switch
  // sends only its own name.
  return (
    <Card title={t("settings.popUps.title")} description={t("settings.popUps.hint")}>
      <DataView
        data={load.data && stored}
        error={serverErrorText(load.error, t)}
        onRetry={load.reload}
      >
        {({ desktop, sound, categories }) => (
          <>
            <Switch
              label={t("settings.popUps.desktop")}
              checked={desktop}
              onChange={(isOn) => save({ desktop: isOn })}
            />
            <Switch
              label={t("settings.popUps.sound")}
              checked={sound}
              disabled={!desktop}
              onChange={(isOn) => save({ sound: isOn })}
            />
            {PREFERENCE_CATEGORIES.map((name) => (
              <Switch
                key={name}
                label={t(`settings.popUps.${name}`)}
                checked={categories[name]}
                disabled={!desktop}
                onChange={(isOn) => save({ categories: { [name]: isOn } })}
              />
            ))}
          </>
        )}
      </DataView>
    </Card>
  );
}

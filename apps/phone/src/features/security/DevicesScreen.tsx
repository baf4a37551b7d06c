/*
 * Lists the devices of the account and removes one of them, or all except the current one. Both go
 * through the same confirmation sheet and the same write: `ask` stores which is meant, `remove`
 * reads it on confirmation. After a success the sheet closes and the list is fetched again; after
 * a failure the sheet stays open with the error, so the person can try again.
 */
import type { DeviceItem } from "@quorvex/contracts/api/mobile/me";
import { useState } from "react";
import { getDevices, removeDevices } from "../../api/me";
import { Badge } from "../../components/Badge";
import { Button } from "../../components/Button";
import { ConfirmSheet } from "../../components/ConfirmSheet";
import { ListItem } from "../../components/ListItem";
import { Loaded } from "../../components/Loaded";
import { RowAction } from "../../components/RowAction";
import { SubPage } from "../../components/SubPage";
import { useQuery } from "../../hooks/useQuery";
import { useWrite } from "../../hooks/useWrite";
import { useT } from "../../i18n/language";
import { formatDate } from "../../lib/format";
import { goBack } from "../../lib/navigation";

/**
 * Partial, so that a platform without an entry reads as undefined and the row falls back to the
 * raw value.
 */
const PLATFORMS: Partial<Record<string, string>> = { ios: "iOS", android: "Android" };

/**
 * Translation keys rather than texts, because the language is known only while rendering. `as
 * const` keeps them literal. Both sets have the same shape, so the sheet can use either.
 */
const ONE = {
  title: "profile.removeDeviceTitle",
  body: "profile.removeDeviceBody",
  confirm: "profile.remove",
} as const;
const ALL_OTHERS = {
  title: "profile.signOutAllTitle",
  body: "profile.signOutAllBody",
  confirm: "profile.signOutAllOthers",
} as const;

function DeviceRow({ device, onRemove }: { device: DeviceItem; onRemove: () => void }) {
  const t = useT();
  const { id, model, platform, current, lastUsedAt } = device;
  // "ios" becomes "iOS", and an unlisted "web" stays "web". With a model, the model is the title
  // and the system moves to the subtitle before the date; without one, the system is the title and
  // the subtitle is the date alone.
  const system = platform && (PLATFORMS[platform] ?? platform);
  // Shown on other devices only; the current one gets a badge instead.
  const remove = (
    <RowAction testID={`devices.remove.${id}`} label={t("profile.remove")} onPress={onRemove} />
  );
  return (
    <ListItem
      leadingIcon="phone"
      tone={current ? "violet" : "muted"}
      title={model || system || t("profile.unknownDevice")}
      subtitle={[model && system, formatDate(lastUsedAt)].filter(Boolean).join(" · ")}
      right={current && <Badge tone="green" label={t("profile.thisDevice")} />}
      action={!current && remove}
    />
  );
}

export function DevicesScreen() {
  const t = useT();
  const query = useQuery("me/devices", getDevices);
  // The device stays set while the sheet closes, so that its texts don't change. None means all the others.
  const [asking, setAsking] = useState<{ isOpen: boolean; id?: string }>({ isOpen: false });
  const writer = useWrite();
  // Empty until the list has loaded, which also keeps the button for signing out all the others
  // hidden.
  const others = query.data?.items.filter(({ current }) => !current) ?? [];
  const texts = asking.id ? ONE : ALL_OTHERS;
  const close = (): void => setAsking({ ...asking, isOpen: false });

  // The sheet shows the writer's error, so a failure from an earlier question is cleared before
  // the next one opens. Calling it without an id overwrites the last device with undefined, which
  // means all the others.
  function ask(id?: string): void {
    writer.clearFailure();
    setAsking({ isOpen: true, id });
  }

  const remove = (): void =>
    writer.run({
      // With an id, just that device is sent. Otherwise it is the ids of the others in the list as
      // loaded, so a device that is not in that list is not included.
      send: () => removeDevices(asking.id ? [asking.id] : others.map(({ id }) => id)),
      onDone() {
        close();
        void query.refetch();
      },
    });

  return (
    <SubPage title={t("profile.devicesTitle")} onBack={goBack} query={query}>
      <Loaded query={query}>
        {({ items }) => (
          <>
            {items.map((device) => (
              <DeviceRow key={device.id} device={device} onRemove={() => ask(device.id)} />
            ))}
            {others.length > 0 && (
              <Button
                testID="devices.signOutAll"
                variant="soft"
                label={t("profile.signOutAllOthers")}
                onPress={() => ask()}
              />
            )}
          </>
        )}
      </Loaded>
      <ConfirmSheet
        destructive
        visible={asking.isOpen}
        icon="phone"
        title={t(texts.title)}
        body={t(texts.body)}
        confirmLabel={t(texts.confirm)}
        error={writer.text()}
        busy={writer.isBusy}
        onConfirm={remove}
        onClose={close}
      />
    </SubPage>
  );
}

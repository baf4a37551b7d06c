import type { Contact, ContactList } from "@quorvex/contracts/api/mobile/employerViews";
import type { PermissionEntry, PermissionKey } from "@quorvex/contracts/phoneAccess";
import { useState } from "react";
import { errorOf } from "../../api/apiError";
import { inviteViewer, removeContact, setContactPermissions } from "../../api/employer";
import { useKept } from "../../hooks/useKept";
import { goBack } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";
import { invalidate } from "../../lib/queryCache";
import { forgetKept } from "../../session/keptWork";
import { useConfirmedWrite } from "../stepUp/useConfirmedWrite";
import { contactsKey } from "./contacts";

/** The form for inviting a Viewer, or for changing `contact`. */
export function useViewerAccess(linkId: string, list: ContactList, contact?: Contact) {
  const key = `access:${linkId}:${contact?.linkId ?? "new"}`;
  const writer = useConfirmedWrite(key);
  const [email, changeEmail] = useKept(`${key}:email`, "");
  const [isEmailRefused, setIsEmailRefused] = useState(false);
  const [flipped, changeFlipped] = useKept<Partial<Record<PermissionKey, boolean>>>(key, {});
  const isGranted = (entry: PermissionEntry): boolean =>
    contact?.permissions?.includes(entry.key) ?? entry.default;
  const isFlipped = (entry: PermissionEntry): boolean =>
    (flipped[entry.key] ?? isGranted(entry)) !== isGranted(entry);
  const granted = list.permissionCatalog
    .filter((entry) => isGranted(entry) !== isFlipped(entry))
    .map((entry) => entry.key);

  function leave(): void {
    forgetKept(key);
    goBack(PATHS.team);
    invalidate(contactsKey(linkId));
  }

  function followRefusal(error: unknown): void {
    const { code } = errorOf(error);
    if (code === "MOBILE_NO_EMAIL") setIsEmailRefused(true);
    if (code === "MOBILE_PERMISSIONS_STALE") changeFlipped(() => ({}));
    else if (code !== "MOBILE_LINKS_FROZEN") return;
    invalidate(contactsKey(linkId));
  }

  const ends = { onDone: leave, onFailed: followRefusal };

  function invite(): void {
    // A refused request spends the step-up code, so the address is checked first.
    const isComplete = /^[^@\s]+@[^@\s]+\.[^@\s]+$/u.test(email.trim());
    setIsEmailRefused(!isComplete);
    if (!isComplete) return;
    writer.confirm(inviteViewer(linkId, { email: email.trim(), permissions: granted }), ends);
  }

  function save({ linkId: contactId, permissionsVersion }: Contact): void {
    const change = { permissions: granted, expectedVersion: permissionsVersion };
    writer.confirm(setContactPermissions(linkId, contactId, change), ends);
  }

  return {
    sheet: writer.sheet,
    isBusy: writer.isBusy,
    /** What was typed and switched is kept under it. */
    key,
    isDirty: email !== "" || list.permissionCatalog.some(isFlipped),
    email,
    setEmail: (typed: string): void => changeEmail(() => typed),
    isEmailRefused,
    failure: writer.failure,
    granted,
    flip: (permission: PermissionKey, isOn: boolean): void =>
      changeFlipped((was) => ({ ...was, [permission]: isOn })),
    submit: () => (contact ? save(contact) : invite()),
    remove: () =>
      contact && writer.run({ send: () => removeContact(linkId, contact.linkId), ...ends }),
  };
}

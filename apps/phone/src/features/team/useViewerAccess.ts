import type { Contact, ContactList } from "@quorvex/contracts/api/mobile/employerViews";
import type { PermissionEntry, PermissionKey } from "@quorvex/contracts/phoneAccess";
import { useState } from "react";
import { errorOf } from "../../api/apiError";
import { inviteViewer, removeContact, setContactPermissions } from "../../api/employer";
import { useBusy } from "../../hooks/useBusy";
import { useKept } from "../../hooks/useKept";
import { goBack } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";
import { invalidate, peekCached } from "../../lib/queryCache";
import { forgetKept } from "../../session/keptWork";
import { useStepUp } from "../stepUp/useStepUp";
import { contactsKey } from "./contacts";

/** The form for inviting a Viewer, or for changing `contact`. */
export function useViewerAccess(linkId: string, list: ContactList, contact?: Contact) {
  const stepUp = useStepUp();
  const [isBusy, run] = useBusy();
  const key = `access:${linkId}:${contact?.linkId ?? "new"}`;
  const [email, changeEmail] = useKept(`${key}:email`, "");
  const [isEmailRefused, setIsEmailRefused] = useState(false);
  const [failure, setFailure] = useState<unknown>(null);
  const [flipped, changeFlipped] = useKept<Partial<Record<PermissionKey, boolean>>>(key, {});
  const isGranted = (entry: PermissionEntry): boolean =>
    contact?.permissions?.includes(entry.key) ?? entry.default;
  const isFlipped = (entry: PermissionEntry): boolean =>
    (flipped[entry.key] ?? isGranted(entry)) !== isGranted(entry);
  const granted = list.permissionCatalog
    .filter((entry) => isGranted(entry) !== isFlipped(entry))
    .map((entry) => entry.key);

  /** `hasArrived` tells from the list, which a failed write reads again, whether only the answer was lost. */
  function write(
    request: () => Promise<unknown>,
    hasArrived: (items: readonly Contact[]) => boolean,
  ): void {
    run(async () => {
      setFailure(null);
      try {
        await request().catch((error: unknown) => {
          const now = peekCached(contactsKey(linkId))?.data as ContactList | undefined;
          if (!now || !hasArrived(now.items)) throw error;
        });
        forgetKept(key);
        goBack(PATHS.team);
      } catch (error) {
        const { code } = errorOf(error);
        if (code === "MOBILE_NO_EMAIL") setIsEmailRefused(true);
        else setFailure(error);
        if (code === "MOBILE_PERMISSIONS_STALE") changeFlipped(() => ({}));
        else if (code !== "MOBILE_LINKS_FROZEN") return;
      }
      invalidate(contactsKey(linkId));
    });
  }

  function invite(): void {
    // A refused request spends the step-up code, so the address is checked first.
    const isComplete = /^[^@\s]+@[^@\s]+\.[^@\s]+$/u.test(email.trim());
    setIsEmailRefused(!isComplete);
    if (!isComplete) return;
    stepUp.confirm("contact_invite", (token) =>
      write(
        () => inviteViewer(linkId, { email: email.trim(), permissions: granted }, token),
        // Nobody is listed before they accept. A second invitation replaces the first.
        () => false,
      ),
    );
  }

  function save({ linkId: contactId, permissionsVersion }: Contact): void {
    const change = { permissions: granted, expectedVersion: permissionsVersion };
    stepUp.confirm("permissions", (token) =>
      write(
        () => setContactPermissions(linkId, contactId, change, token),
        (items) => {
          const now = items.find((item) => item.linkId === contactId)?.permissions ?? [];
          return now.length === granted.length && granted.every((one) => now.includes(one));
        },
      ),
    );
  }

  return {
    sheet: stepUp.sheet,
    isBusy,
    /** What was typed and switched is kept under it. */
    key,
    isDirty: email !== "" || list.permissionCatalog.some(isFlipped),
    email,
    setEmail: (typed: string): void => changeEmail(() => typed),
    isEmailRefused,
    failure,
    granted,
    flip: (permission: PermissionKey, isOn: boolean): void =>
      changeFlipped((was) => ({ ...was, [permission]: isOn })),
    submit: () => (contact ? save(contact) : invite()),
    remove: () =>
      contact &&
      write(
        () => removeContact(linkId, contact.linkId),
        (items) => items.every((item) => item.linkId !== contact.linkId),
      ),
  };
}

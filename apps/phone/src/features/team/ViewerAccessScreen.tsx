import type { Contact, ContactList } from "@quorvex/contracts/api/mobile/employerViews";
import { useState } from "react";
import { errorOf } from "../../api/apiError";
import { Button } from "../../components/Button";
import { ConfirmSheet } from "../../components/ConfirmSheet";
import { EmailField } from "../../components/CredentialFields";
import { FormScreen } from "../../components/FormScreen";
import { LinkGate } from "../../components/LinkGate";
import { ListItem } from "../../components/ListItem";
import { Loaded } from "../../components/Loaded";
import { Note } from "../../components/Note";
import { useEmployer } from "../../hooks/useActiveLink";
import { useBackAction } from "../../hooks/useBackAction";
import { useT } from "../../i18n/language";
import { errorText } from "../../lib/errorText";
import { initials } from "../../lib/initials";
import { goBack, useParam } from "../../lib/navigation";
import { useDiscardGuard } from "../requests/useDiscardGuard";
import { FrozenNote, useContacts } from "./contacts";
import { PermissionSwitches } from "./PermissionSwitches";
import { useViewerAccess } from "./useViewerAccess";

function Refusal({ failure }: { failure: unknown }) {
  const t = useT();
  const { code } = errorOf(failure);
  // The reloaded list says that it is frozen, and the field that the address is refused.
  if (!failure || code === "MOBILE_LINKS_FROZEN" || code === "MOBILE_NO_EMAIL") return null;
  return code === "MOBILE_PERMISSIONS_STALE" ? (
    <Note
      tone="amber"
      icon="refresh"
      title={t("employer.vaStaleTitle")}
      text={t("employer.vaStaleBody")}
    />
  ) : (
    <Note
      tone="rose"
      icon="alert"
      title={errorText(failure, t, { MAIL_DAILY_LIMIT: t("employer.inviteLimit") })}
    />
  );
}

function RemoveButton({ onRemove }: { onRemove: () => void }) {
  const t = useT();
  const [isAsking, setIsAsking] = useState(false);
  return (
    <>
      <Button
        variant="danger"
        icon="trash"
        label={t("employer.vaRemove")}
        onPress={() => setIsAsking(true)}
      />
      <ConfirmSheet
        destructive
        visible={isAsking}
        onClose={() => setIsAsking(false)}
        title={t("employer.vaRemoveTitle")}
        body={t("employer.vaRemoveBody")}
        confirmLabel={t("employer.vaRemove")}
        onConfirm={() => {
          setIsAsking(false);
          onRemove();
        }}
      />
    </>
  );
}

interface AccessFormProps {
  title: string;
  linkId: string;
  list: ContactList;
  contact?: Contact;
}

function AccessForm({ title, linkId, list, contact }: AccessFormProps) {
  const t = useT();
  const form = useViewerAccess(linkId, list, contact);
  const guard = useDiscardGuard(form.key, form.isDirty, goBack, {
    title: t("employer.vaDiscardTitle"),
    body: t("employer.vaDiscardBody"),
  });
  useBackAction(form.isDirty, guard.leave);
  const actions = !list.frozen && (
    <>
      <Refusal failure={form.failure} />
      <Button
        label={t(contact ? "common.save" : "employer.vaSend")}
        busy={form.isBusy}
        onPress={form.submit}
      />
    </>
  );
  return (
    <FormScreen title={title} onBack={guard.leave} actions={actions}>
      {list.frozen && <FrozenNote />}
      {contact ? (
        <ListItem
          leadingText={initials(contact.email) || "?"}
          title={contact.email}
          subtitle={t("employer.viewer")}
        />
      ) : (
        <EmailField
          value={form.email}
          onChangeText={form.setEmail}
          editable={!list.frozen}
          error={form.isEmailRefused ? t("employer.vaEmailError") : undefined}
        />
      )}
      <PermissionSwitches
        catalog={list.permissionCatalog}
        granted={form.granted}
        disabled={list.frozen}
        onChange={form.flip}
      />
      {contact && !list.frozen && <RemoveButton onRemove={form.remove} />}
      {form.sheet}
      {guard.sheet}
    </FormScreen>
  );
}

/** Invites a Viewer, or changes what one may see and do. */
export function ViewerAccessScreen() {
  const t = useT();
  const active = useEmployer();
  const { linkId, isViewer } = active;
  const query = useContacts(linkId);
  const isEdit = useParam("mode") === "edit";
  const contactId = useParam("contactId");
  const title = t(isEdit ? "employer.vaEditTitle" : "employer.vaInviteTitle");
  const contact = query.data?.items.find((item) => isEdit && item.linkId === contactId);
  if (linkId && query.data && !isViewer && (contact || !isEdit)) {
    return <AccessForm title={title} linkId={linkId} list={query.data} contact={contact} />;
  }
  return (
    <FormScreen title={title} onBack={goBack}>
      <LinkGate state={active}>
        <Loaded query={query}>
          {() => (
            <Note
              tone="muted"
              icon="lock"
              title={t(isViewer ? "employer.vaOwnersOnly" : "common.notFound")}
            />
          )}
        </Loaded>
      </LinkGate>
    </FormScreen>
  );
}

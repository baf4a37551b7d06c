/*
 * Shows the saved email templates as cards and opens the dialogs that create, edit or delete one.
 * The list is fetched into the store when the tab mounts and drawn from there, so the cards follow
 * what the store holds. Two pieces of local state decide which dialog is open, and closing a
 * dialog clears its state. The cards keep no state of their own and report clicks through
 * callbacks.
 */
import type { EmailTemplateCategory, EmailTemplateSummary } from "@quorvex/contracts/mail";
import { Badge } from "@quorvex/ui/Badge";
import { Button, IconButton } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { cn } from "@quorvex/ui/cn.ts";
import { DataView } from "@quorvex/ui/DataView";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Braces, Mail, Pencil, Plus, Trash2 } from "lucide-react";
import { useState } from "react";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { ConfirmDeleteModal } from "../../../shared/components/ConfirmDeleteModal.tsx";
import { useAction } from "../../../shared/hooks/useAction.ts";
import { useLoad } from "../../../shared/hooks/useLoad.ts";
import { useNow } from "../../../shared/hooks/useNow.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { useAppDispatch, useAppSelector } from "../../../shared/state/hooks.ts";
import {
  deleteEmailTemplate,
  fetchEmailTemplates,
} from "../../../shared/state/slices/emailTemplates.ts";
import { texts } from "../texts.ts";
import { EmailTemplateModal } from "./EmailTemplateModal.tsx";
import { formatRelative } from "./formatRelative.ts";

/**
 * The Record type makes the compiler ask for a tint when a category is added. Tailwind finds
 * classes by scanning the source text, so each name is written out whole and not put together from
 * the category.
 */
const TINTS: Record<EmailTemplateCategory, string> = {
  default: "bg-hue-gray/15",
  contract: "bg-hue-purple/15",
  invoice: "bg-hue-orange/15",
  payslip: "bg-hue-blue/15",
  reminder: "bg-hue-pink/15",
  other: "bg-hue-cyan/15",
};

export function EmailTab() {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  // unwrap turns a rejected action into a thrown error. Without it the dispatch would resolve even
  // on failure, and useLoad would have no error to show.
  const load = useLoad(() => dispatch(fetchEmailTemplates(undefined)).unwrap(), []);
  // The cards come from the store and not from the result of the load, which only decides when
  // they may be shown.
  const templates = useAppSelector((state) => state.emailTemplates.items);
  // Has three states: undefined keeps the dialog closed, {} opens it for a new template, and { id
  // } opens it for an existing one. An empty object is truthy, so {} still renders the dialog.
  const [editing, setEditing] = useState<{ id?: string }>();
  // Holds the whole summary, because the dialog shows the title and the removal needs the id.
  const [deleting, setDeleting] = useState<EmailTemplateSummary>();
  const remove = useAction(async (id: string) => {
    // If the server refuses, unwrap throws and the next line is skipped, so the dialog stays open
    // and the user can try again.
    await dispatch(deleteEmailTemplate({ id })).unwrap();
    setDeleting(undefined);
  });

  // Templates left in the store by an earlier visit are held back until this load has answered,
  // because load.data && templates is undefined before that. Afterwards an empty array goes
  // through, since it is truthy, and DataView can show the empty state.
  return (
    <>
      <div className="flex items-center justify-between gap-4">
        <p className="text-muted">{t("settings.emailTab.description")}</p>
        <Button variant="primary" icon={Plus} onClick={() => setEditing({})}>
          {t("settings.emailTab.add")}
        </Button>
      </div>
      <DataView
        data={load.data && templates}
        error={serverErrorText(load.error, t)}
        onRetry={load.reload}
        empty={
          <Card>
            <EmptyState
              icon={Mail}
              title={t("settings.emailTab.emptyTitle")}
              description={t("settings.emailTab.emptyText")}
            />
          </Card>
        }
      >
        {(items) => (
          <div className="grid gap-4 @xl:grid-cols-2">
            {items.map((template) => (
              <TemplateCard
                key={template._id}
                template={template}
                onEdit={() => setEditing({ id: template._id })}
                onDelete={() => setDeleting(template)}
              />
            ))}
          </div>
        )}
      </DataView>
      {editing && <EmailTemplateModal {...editing} onClose={() => setEditing(undefined)} />}
      {deleting && (
        <ConfirmDeleteModal
          title={t("settings.emailTab.deleteTitle")}
          itemName={deleting.title}
          showReason={false}
          onConfirm={() => remove.attempt(deleting._id)}
          onClose={() => setDeleting(undefined)}
        />
      )}
    </>
  );
}

type CardProps = { template: EmailTemplateSummary; onEdit: () => void; onDelete: () => void };

/**
 * The article takes its accessible name from the title, which tells apart cards whose buttons
 * share the same labels. The texts may be cut off, so the title attributes carry them in full.
 */
function TemplateCard({
  template: { title, subject, variableCount: count, category, updatedAt },
  onEdit,
  onDelete,
}: CardProps) {
  const t = useT(texts);
  // The age of the template is measured from updatedAt to this time, so formatRelative doesn't
  // read the clock itself.
  const nowMs = useNow();
  // One category value picks both the tint and the label. The variable badge tests count > 0
  // because React would print a bare 0 if count itself were the condition.
  return (
    <article
      aria-label={title}
      className="flex min-w-0 flex-col gap-3 rounded-xl border bg-surface p-4 shadow-card"
    >
      <div className="flex items-start">
        <div className="min-w-0 flex-1">
          <h2 className="truncate font-semibold" title={title}>
            {title}
          </h2>
          <p className="truncate text-sm text-muted" title={subject}>
            {subject}
          </p>
        </div>
        <IconButton
          icon={Pencil}
          size="sm"
          variant="ghost"
          label={t("settings.emailTab.card.edit")}
          onClick={onEdit}
        />
        <IconButton
          icon={Trash2}
          size="sm"
          variant="ghost"
          label={t("settings.emailTab.card.delete")}
          onClick={onDelete}
        />
      </div>
      <div className="flex flex-wrap items-center gap-2">
        <Badge className={cn("text-ink", TINTS[category])}>
          {t(`settings.emailTemplateModal.categories.${category}`)}
        </Badge>
        {count > 0 && <Badge icon={Braces}>{t("settings.emailTab.card.usedIn", { count })}</Badge>}
        <span className="ml-auto text-xs text-muted">
          {t("settings.emailTab.card.updatedAgo", { value: formatRelative(updatedAt, nowMs, t) })}
        </span>
      </div>
    </article>
  );
}

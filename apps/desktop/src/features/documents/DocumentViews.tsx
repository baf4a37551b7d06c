/** The page's two layouts. */
import type { DocumentSummary } from "@quorvex/contracts/api/documents";
import { Badge } from "@quorvex/ui/Badge";
import { Card } from "@quorvex/ui/Card";
import { type Column, Table } from "@quorvex/ui/Table";
import { Building2, Users } from "lucide-react";
import type { ReactNode } from "react";
import { Link, useNavigate } from "react-router";
import { formatDateTime } from "../../shared/formats/dates.ts";
import { useNow } from "../../shared/hooks/useNow.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { PhoneMarkBadge } from "../sharing/PhoneMarks.tsx";
import { formatRelative } from "./documentList.ts";
import { type T, texts } from "./texts.ts";

/**
 * Both layouts take these same props, which lets the page swap one for the other. The menu comes
 * from the caller, so neither layout knows what its actions do.
 */
type Props = { documents: DocumentSummary[]; menuOf: (document: DocumentSummary) => ReactNode };
type One = { document: DocumentSummary };

/**
 * An id of 42 gives "/document-editor?id=42". The grid's link and the table's row click share
 * this, so they open the same address.
 */
const editorPath = ({ _id }: DocumentSummary) => `/document-editor?id=${_id}`;
/**
 * Filtering drops missing names before the join, so no stray separator appears: "Bakery" and
 * "Cook" give "Bakery · Cook", "Bakery" alone stays "Bakery", and no names give an empty string.
 */
const subjectOf = ({ companyName, employeeName }: DocumentSummary) =>
  [companyName, employeeName].filter(Boolean).join(" · ");

/**
 * Shows the age of the last change as relative text, worked out against the time from useNow, and
 * keeps the exact time in the tooltip.
 */
function Changed({ document: { updatedAt } }: One) {
  const t = useT(texts);
  const nowMs = useNow();
  return (
    <time dateTime={updatedAt} title={formatDateTime(updatedAt)} className="whitespace-nowrap">
      {formatRelative(updatedAt, t, nowMs)}
    </time>
  );
}

/** Who else sees the document. */
function Audience({ document }: One) {
  // The sharer's name falls back to an empty string when it is undefined, so the translated text
  // has something to insert.
  const t = useT(texts);
  const { sharedBy, sharedByName: name = "", sharedWithCount: count } = document;
  // A document shared with the user names its sharer and ignores the count. Otherwise a count of 3
  // gives the "shared with" text, while 0 makes this false and the badge is left out.
  const team = sharedBy
    ? t("documentsModule.shareCard.sharedBy", { name })
    : count > 0 && t("documentsModule.shareCard.sharedWith", { count });
  // empty:hidden takes the row out of the layout when neither badge renders, so the parent's gap
  // is not spent on an empty box.
  return (
    <div className="flex flex-wrap gap-1.5 empty:hidden">
      {team && <Badge icon={Users}>{team}</Badge>}
      <PhoneMarkBadge marks={document.clientVisibility} />
    </div>
  );
}

/**
 * The title link's after element is stretched over the article, the nearest positioned ancestor,
 * so a click almost anywhere on the card opens the editor. The menu's wrapper is positioned too
 * and comes later in the markup, which puts it above that overlay; without its relative class the
 * link would take the menu's clicks.
 */
export function DocumentGrid({ documents, menuOf }: Props) {
  const t = useT(texts);
  return (
    <div className="grid gap-5 @xl:grid-cols-2 @4xl:grid-cols-3">
      {documents.map((document) => (
        <article
          key={document._id}
          aria-label={document.title}
          className="relative flex min-w-0 flex-col rounded-xl border bg-surface shadow-card hover:border-line-strong"
        >
          <div className="flex grow flex-col gap-2.5 px-5 py-4">
            <div className="flex items-start gap-2">
              <h2 className="min-w-0 grow pt-1 font-semibold wrap-break-word">
                <Link to={editorPath(document)} className="after:absolute after:inset-0">
                  {document.title}
                </Link>
              </h2>
              <div className="relative">{menuOf(document)}</div>
            </div>
            <div className="grow">
              <p className="line-clamp-3 text-sm wrap-break-word text-muted">{document.preview}</p>
            </div>
            {document.companyName && (
              <p className="flex items-center gap-2 text-sm">
                <Building2 className="text-subtle" />
                <span className="truncate">{subjectOf(document)}</span>
              </p>
            )}
            <Audience document={document} />
          </div>
          <footer className="flex items-center gap-2 border-t px-5 py-2.5 text-xs text-muted">
            <Badge>{t(`documentsModule.page.filters.${document.type}`)}</Badge>
            <span className="flex-1 truncate">{document.ownerName}</span>
            <Changed document={document} />
          </footer>
        </article>
      ))}
    </div>
  );
}

/**
 * Takes t as an argument because it is a plain function, not a component that could call useT. On
 * the title column, w-full with max-w-0 is the usual CSS way to let a table cell take the spare
 * width and still truncate long text instead of growing with it.
 */
function columnsOf(t: T, menuOf: Props["menuOf"]): Column<DocumentSummary>[] {
  return [
    {
      key: "title",
      header: t("documentsModule.page.columns.title"),
      className: "w-full max-w-0",
      cell: (document) => (
        <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-1">
          <div className="min-w-0">
            <p className="truncate font-medium">{document.title}</p>
            <p className="truncate text-xs text-muted">{subjectOf(document)}</p>
          </div>
          <Audience document={document} />
        </div>
      ),
    },
    {
      key: "type",
      header: t("documentsModule.page.type"),
      // Uses the same text keys as the toolbar's type filter, so a type reads alike in both.
      cell: ({ type }) => t(`documentsModule.page.filters.${type}`),
    },
    {
      key: "changed",
      header: t("documentsModule.page.columns.changed"),
      // Changed has to be rendered as an element, not called, because it uses hooks of its own.
      cell: (document) => <Changed document={document} />,
    },
    {
      key: "actions",
      header: t("documentsModule.page.columns.actions"),
      hideHeader: true,
      align: "right",
      cell: menuOf,
    },
  ];
}

/**
 * The whole row acts as the link here, through navigate, where the grid uses a real Link.
 */
export function DocumentTable({ documents, menuOf }: Props) {
  const t = useT(texts);
  const navigate = useNavigate();
  return (
    <Card flush>
      <Table
        label={t("documentsModule.page.title")}
        rows={documents}
        rowKey={({ _id }) => _id}
        columns={columnsOf(t, menuOf)}
        onRowClick={(document) => navigate(editorPath(document))}
      />
    </Card>
  );
}

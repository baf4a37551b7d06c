/*
 * Shows one company as a card: its main facts with copy buttons, an actions menu, status badges
 * and links. A choice in the menu goes through open, which sets the dialog kind, and the lazily
 * loaded dialog then renders from that state. The employee load lives in the card and not in the
 * panel, so it outlasts the panel and an import can reload it. The menu is drawn for active
 * companies alone, so a deactivated card opens no dialogs.
 */
import type { CompanyRow } from "@quorvex/contracts/api/companies";
import type { Json } from "@quorvex/contracts/api/route";
import { Avatar } from "@quorvex/ui/Avatar";
import { Badge } from "@quorvex/ui/Badge";
import { cn } from "@quorvex/ui/cn.ts";
import { buttonClass } from "@quorvex/ui/styles.ts";
import { ArrowLeftRight, ClipboardList } from "lucide-react";
import { lazy, Suspense, useState } from "react";
import { Link } from "react-router";
import { employeesAPI } from "../../../shared/api/services/employees.ts";
import { NO_VALUE } from "../../../shared/formats/money.ts";
import { useCopied } from "../../../shared/hooks/useCopied.ts";
import { useLoad } from "../../../shared/hooks/useLoad.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { fieldLabel, payeReferenceOf, storedText, typeText } from "../companyFields.ts";
import { CopyButton } from "../CopyButton.tsx";
import { type T, texts } from "../texts.ts";
import type { CardDialogKind } from "./CardDialog.tsx";
import { CardMenu } from "./CardMenu.tsx";
import { detailsText } from "./detailsText.ts";

// The dialogs bring the import wizards and the mail editor with them.
const CardDialog = lazy(() => import("./CardDialog.tsx"));

type Company = Json<CompanyRow>;

/**
 * Builds the label and value pairs of the card's list. Empty values stay in: the card shows a
 * placeholder for them and leaves out the copy button. The labels double as React keys, so no two
 * may be the same.
 */
function factsOf(company: Company, t: T): [label: string, value: string][] {
  // Blank parts are dropped before joining, so a missing city leaves no stray comma. Line breaks
  // inside the address become commas too: "1 Mill Lane\nUnit 2" with "Leeds" ends up as "1 Mill
  // Lane, Unit 2, Leeds".
  const address = [company.companyFullAddress, company.companyCity, company.companyPostcode]
    .map(storedText)
    .filter(Boolean);
  return [
    [t("companyCard.payeReference"), payeReferenceOf(company)],
    ["Accounts Office", storedText(company.accountOfficeReference)],
    [t("companyCard.companyInfo.companyNo"), storedText(company.companyNo)],
    [fieldLabel("companyTelephone", t), storedText(company.companyTelephone)],
    [fieldLabel("companyEmail", t), storedText(company.companyEmail)],
    [fieldLabel("companyFullAddress", t), address.join(", ").replaceAll("\n", ", ")],
    [t("companyCard.directors"), company.directorNames.join(", ")],
  ];
}

export function CompanyCard({ company, onChanged }: { company: Company; onChanged: () => void }) {
  const t = useT(texts);
  // One copier serves the copy-all button and each fact's button.
  const copier = useCopied();
  const { _id: id, companyName: name = "" } = company;
  const isActive = company.status === "active";
  // Undefined means no dialog. The dialog code isn't requested until a kind is first set, and the
  // Suspense around it has no fallback, so the card just stays as it is meanwhile.
  const [dialog, setDialog] = useState<CardDialogKind>();
  // Turns true when the employee panel is first opened and is never set back, so closing and
  // reopening the panel keeps the same load. Without it, a page of cards would request the
  // employees of each company at once.
  const [needsEmployees, setNeedsEmployees] = useState(false);
  const employees = useLoad(async () => (await employeesAPI.getByCompany(id)).data, [id], {
    enabled: needsEmployees,
  });

  function open(kind: CardDialogKind) {
    setDialog(kind);
    if (kind !== "employees") return;
    setNeedsEmployees(true);
    // After a failed load needsEmployees is already true, so setting it again starts nothing.
    // Reopening the panel has to ask for the retry itself.
    if (employees.error) employees.reload();
  }

  return (
    <article
      aria-label={name}
      className="flex min-w-0 flex-col rounded-xl border bg-surface shadow-card"
    >
      <header className="flex items-start gap-3 px-5 pt-4 pr-3.5">
        <Avatar name={name} square />
        <div className="min-w-0 flex-1">
          <h2 className="truncate font-semibold">
            <Link to={`/company-details/${id}`} title={name} className="hover:underline">
              {name}
            </Link>
          </h2>
          <p className="truncate text-xs text-muted">
            {[t("companyCard.employeeCount", { count: company.employeeSize }), typeText(company, t)]
              .filter(Boolean)
              .join(" · ")}
          </p>
        </div>
        <div className="flex items-center">
          <CopyButton
            icon={ClipboardList}
            label={t("companyCard.buttons.copyAll")}
            text={detailsText(company, t)}
            copier={copier}
          />
          {isActive && <CardMenu company={company} onOpen={open} />}
        </div>
      </header>
      <dl className="grid flex-1 grid-cols-[auto_minmax(0,1fr)] content-start items-center gap-x-4 py-3 pr-4 pl-5 text-sm">
        {factsOf(company, t).map(([label, value]) => (
          <div key={label} className="contents">
            <dt className="text-muted">{label}</dt>
            <dd className="flex h-6.5 items-center justify-between gap-1">
              <span className={cn("truncate", !value && "text-subtle")} title={value}>
                {value || NO_VALUE}
              </span>
              {value && (
                <CopyButton label={t("companyCard.copy", { label })} text={value} copier={copier} />
              )}
            </dd>
          </div>
        ))}
      </dl>
      <CardFooter company={company} />
      <Suspense>
        {dialog && (
          <CardDialog
            kind={dialog}
            company={company}
            employees={employees}
            onChanged={onChanged}
            onClose={() => setDialog(undefined)}
          />
        )}
      </Suspense>
    </article>
  );
}

/** The server refuses a deactivated company's employees and edits, so its card only leads to the details. */
function CardFooter({ company: { _id: id, status, owner, transferState } }: { company: Company }) {
  const t = useT(texts);
  // The page name is the first part of the path: "payroll" leads to /payroll/ followed by the
  // company's id.
  const link = (page: string, label: string) => (
    <Link to={`/${page}/${id}`} className={buttonClass("secondary", "sm")}>
      {label}
    </Link>
  );
  // The badges are independent and can appear together. The links follow the status: "active"
  // gives the employee list and payroll, "inactive" gives the way to reactivate, and any other
  // value gives no link.
  return (
    <footer className="flex flex-wrap items-center gap-2 rounded-b-xl border-t bg-sunken px-5 py-2.5">
      {status === "inactive" && <Badge dot>{t("companies.status.inactive")}</Badge>}
      {owner && <Badge tone="info">{t("companyCard.own")}</Badge>}
      {transferState?.id && (
        <Badge tone="warning" icon={ArrowLeftRight}>
          {t("companyCard.transferring")}
        </Badge>
      )}
      <div className="ml-auto flex gap-2">
        {status === "active" && link("employees", t("companyCard.buttons.employeeList"))}
        {status === "active" && link("payroll", t("companyCard.buttons.payroll"))}
        {status === "inactive" && link("company-details", t("companyCard.buttons.reactivate"))}
      </div>
    </footer>
  );
}

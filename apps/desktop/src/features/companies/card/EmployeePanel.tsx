/*
 * Lists a company's employees in a drawer and offers the P45 and P60 actions for each. The load
 * comes in from the card; the panel filters it by the search text and hands the result to a list
 * of fixed-height rows. A row decides which actions fit its employee and reports the choice
 * upwards. The panel then runs the P45 hook or opens the P60 modal, so both kinds of dialog sit
 * beside the list and not inside a row.
 */
import type { CompanyEmployeeRow } from "@quorvex/contracts/api/employees";
import type { Json } from "@quorvex/contracts/api/route";
import { isRemoved } from "@quorvex/rules/employment/isRemoved";
import { containsText } from "@quorvex/rules/text/search";
import { Avatar } from "@quorvex/ui/Avatar";
import { Badge } from "@quorvex/ui/Badge";
import { DataView } from "@quorvex/ui/DataView";
import { Drawer } from "@quorvex/ui/Dialog";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Menu, MenuGroup, MenuItem } from "@quorvex/ui/Menu";
import { SearchInput } from "@quorvex/ui/TextInput";
import { toast } from "@quorvex/ui/toast.ts";
import { VirtualList } from "@quorvex/ui/VirtualList";
import { Download, FileText, Link, Link2Off, Mail, MessageCircle, User, Users } from "lucide-react";
import { useState } from "react";
import { useNavigate } from "react-router";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { NO_VALUE } from "../../../shared/formats/money.ts";
import { fullName } from "../../../shared/formats/names.ts";
import type { Load } from "../../../shared/hooks/useLoad.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { type P45Action, useP45Actions } from "../../employees/useP45Actions.tsx";
import { type P60Action, P60Modal } from "../../sharing/P60Modal.tsx";
import { texts } from "../texts.ts";

export type PanelEmployee = Json<CompanyEmployeeRow>;

/**
 * Must equal the row's real height, which EmployeeRow sets with h-14: 14 quarter-rems, or 56 px at
 * a 16 px root font. Change both together, or rows will overlap or leave gaps.
 */
const ROW_HEIGHT_PX = 56;
/**
 * The actions that P45 and P60 share. The literal types from "as const" let each name serve as an
 * action and as the end of a companyCard.forms key, so a new entry needs a text as well. "revoke"
 * is for P45 alone and is added in the row.
 */
const FORM_ACTIONS = [
  ["download", Download],
  ["email", Mail],
  ["copyLink", Link],
  ["whatsapp", MessageCircle],
] as const;

/**
 * Uses || so that an empty name also falls through to the email. The search matches on this same
 * text, so an employee listed by email is found by it.
 */
const nameOf = (employee: PanelEmployee) => fullName(employee) || employee.email || NO_VALUE;

type Props = { companyName?: string; employees: Load<PanelEmployee[]>; onClose: () => void };

export function EmployeePanel({ companyName, employees, onClose }: Props) {
  const t = useT(texts);
  const [search, setSearch] = useState("");
  // Employee and action are kept together, as the modal needs both. Holding them here keeps the
  // modal open even when a new search removes the row it was opened from.
  const [p60, setP60] = useState<{ employee: PanelEmployee; action: P60Action }>();
  const p45 = useP45Actions();
  // Stays undefined until there is data, which keeps "not loaded" apart from an empty array, the
  // case where nobody matches or nobody exists.
  const shown = employees.data?.filter((one) =>
    containsText([nameOf(one), one.department], search),
  );

  // The empty state trims the search, so typing just spaces in a company without employees still
  // says there are none, not that nothing matched.
  return (
    <Drawer
      flush
      title={t("companyCard.buttons.forms")}
      description={companyName}
      onClose={onClose}
      toolbar={
        <SearchInput
          className="w-full"
          label={t("companyCard.panel.search")}
          value={search}
          onChange={setSearch}
        />
      }
    >
      <DataView
        data={shown}
        error={serverErrorText(employees.error, t)}
        onRetry={employees.reload}
        empty={
          <EmptyState
            icon={Users}
            title={t(search.trim() ? "companyCard.panel.noMatch" : "companyCard.panel.none")}
          />
        }
      >
        {(rows) => (
          <VirtualList
            label={t("companyCard.buttons.employeeList")}
            items={rows}
            itemKey={(row) => row._id}
            itemHeightPx={ROW_HEIGHT_PX}
            className="max-h-[calc(100vh-11rem)]"
          >
            {(employee) => (
              <EmployeeRow
                employee={employee}
                onP45={(action) => p45.run(employee, action)}
                onP60={(action) => setP60({ employee, action })}
              />
            )}
          </VirtualList>
        )}
      </DataView>
      {p45.dialogs}
      {p60 && <P60Modal {...p60} onClose={() => setP60(undefined)} />}
    </Drawer>
  );
}

type RowProps = {
  employee: PanelEmployee;
  onP45: (action: P45Action) => void;
  onP60: (action: P60Action) => void;
};

function EmployeeRow({ employee, onP45, onP60 }: RowProps) {
  const t = useT(texts);
  const navigate = useNavigate();
  const name = nameOf(employee);
  const wasRemoved = isRemoved(employee);
  // Removal takes precedence over leaving. An employee who is both "inactive" and removed gets the
  // removed badge alone, and no P45 actions.
  const hasLeft = employee.status === "inactive" && !wasRemoved;
  // Builds the shared items for either form. It can take onP45 as well as onP60 because each
  // P60Action is also a valid P45Action.
  const items = (onChoose: (action: P60Action) => void) =>
    FORM_ACTIONS.map(([action, icon]) => (
      <MenuItem key={action} icon={icon} onClick={() => onChoose(action)}>
        {t(`companyCard.forms.${action}`)}
      </MenuItem>
    ));
  // For anyone who hasn't left, the P45 group holds a single item that explains in a toast who
  // gets one. The P60 group doesn't depend on the status.
  return (
    <div className="flex h-14 items-center gap-3 border-b px-5">
      <Avatar name={name} size="sm" />
      <div className="min-w-0 flex-1">
        <p className="truncate font-medium">{name}</p>
        <p className="truncate text-xs text-muted">
          {[employee.jobTitle, employee.department, employee.nicNumber].filter(Boolean).join(" · ")}
        </p>
      </div>
      {hasLeft && <Badge>{t("companyCard.panel.left")}</Badge>}
      {wasRemoved && <Badge>{t("companyCard.panel.removed")}</Badge>}
      <Menu label={t("companyCard.actionsOf", { name })}>
        <MenuItem icon={User} onClick={() => navigate(`/employee/${employee._id}`)}>
          {t("companyCard.panel.profile")}
        </MenuItem>
        <MenuGroup label="P45">
          {hasLeft ? (
            <>
              {items(onP45)}
              <MenuItem icon={Link2Off} onClick={() => onP45("revoke")}>
                {t("companyCard.forms.revoke")}
              </MenuItem>
            </>
          ) : (
            <MenuItem icon={FileText} onClick={() => toast.info(t("employees.p45.onlyLeavers"))}>
              {t("companyCard.panel.p45")}
            </MenuItem>
          )}
        </MenuGroup>
        <MenuGroup label="P60">{items(onP60)}</MenuGroup>
      </Menu>
    </div>
  );
}

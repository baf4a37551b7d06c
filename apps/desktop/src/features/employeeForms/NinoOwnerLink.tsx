/*
 * Shows a link that opens a small dialog about the employee record holding an NI number, with a
 * way to go to that employee's page. The details come from the given owner, so opening the dialog
 * loads nothing.
 */
import { Button } from "@quorvex/ui/Button";
import { DescriptionList } from "@quorvex/ui/DescriptionList";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { useState } from "react";
import { useNavigate } from "react-router";
import { formatDate } from "../../shared/formats/dates.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

/** The record of the same company that already has an NI number. */
export interface NinoOwner {
  /**
   * Needed for the link: without it there is no page to open, and the component renders nothing.
   */
  _id?: string;
  name?: string;
  payrollId?: string;
  /**
   * Cut to its first ten characters before formatting, which drops the time part of an ISO
   * timestamp.
   */
  startDate?: string | null;
  /**
   * Anything other than "left" is shown as active, including a missing status.
   */
  status?: "left" | "active";
}

type Props = { owner: NinoOwner | null | undefined; onOpenProfile?: () => void };

export function NinoOwnerLink({ owner, onOpenProfile }: Props) {
  const t = useT(texts);
  const navigate = useNavigate();
  const [open, setOpen] = useState(false);
  // Comes after the hooks, as React needs them to run in the same order on each render.
  if (!owner?._id) return null;
  const { _id, name, payrollId, startDate, status } = owner;

  // Closes this dialog and tells the caller before navigating, so that a surrounding form can
  // close itself first.
  function openProfile() {
    setOpen(false);
    onOpenProfile?.();
    void navigate(`/employee/${_id}`);
  }

  return (
    <>
      <Button variant="link" size="sm" className="underline" onClick={() => setOpen(true)}>
        {t("ninoOwner.show")}
      </Button>
      <Dialog
        open={open}
        size="sm"
        title={t("ninoOwner.title")}
        onClose={() => setOpen(false)}
        footer={
          <>
            <DialogCancel>{t("ninoOwner.close")}</DialogCancel>
            <Button variant="primary" onClick={openProfile}>
              {t("ninoOwner.openProfile")}
            </Button>
          </>
        }
      >
        <DescriptionList
          items={[
            { label: t("ninoOwner.name"), value: name },
            {
              label: t("ninoOwner.payrollId"),
              value: payrollId && <span className="font-mono">{payrollId}</span>,
            },
            { label: t("ninoOwner.startDate"), value: formatDate(startDate?.slice(0, 10)) },
            {
              label: t("ninoOwner.status"),
              value: t(status === "left" ? "ninoOwner.left" : "ninoOwner.active"),
            },
          ]}
        />
      </Dialog>
    </>
  );
}

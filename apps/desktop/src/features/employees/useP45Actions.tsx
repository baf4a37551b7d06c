import { loadingToast, toast } from "@quorvex/ui/toast.ts";
import { useState } from "react";
import { employeesAPI } from "../../shared/api/services/employees.ts";
import type { Named } from "../../shared/formats/names.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { saveBlob } from "../../shared/saveBlob.ts";
import { urlOf } from "../sharing/linkErrors.ts";
import { RevokeLinksModal } from "../sharing/RevokeLinksModal.tsx";
import { SendEmailModal } from "../sharing/SendEmailModal.tsx";
import { SendWhatsappModal } from "../sharing/SendWhatsappModal.tsx";
import { phoneOf, type ShareRecipient } from "../sharing/shareTarget.ts";
import { p45ErrorText, p45FileName, p45Title } from "./p45Text.ts";
import { texts } from "./texts.ts";

export type P45Action = "download" | "email" | "copyLink" | "whatsapp" | "revoke";

type Leaver = Named & ShareRecipient & { _id: string };
type OpenDialog = { action: P45Action; employee: Leaver; url?: string };

async function p45Link({ _id }: Leaver, channel: "copyLink" | "whatsapp"): Promise<string> {
  return urlOf(await employeesAPI.generateP45(_id, channel));
}

/** Every way of handing out a P45. Render `dialogs` once. */
export function useP45Actions() {
  const t = useT(texts);
  const [open, setOpen] = useState<OpenDialog>();
  const close = () => setOpen(undefined);

  async function download(employee: Leaver): Promise<void> {
    const outcome = loadingToast(t("employees.p45.generatingPdf"));
    try {
      saveBlob(await employeesAPI.downloadP45Pdf(employee._id), p45FileName(employee));
      outcome.success(t("employees.p45.downloaded"));
    } catch (error) {
      outcome.error(p45ErrorText(error, t));
    }
  }

  const share = useAction(
    async (employee: Leaver, action: P45Action) => {
      if (action === "copyLink") {
        await navigator.clipboard.writeText(await p45Link(employee, action));
        toast.success(t("employees.p45.linkCopied"));
        return;
      }
      // Without a channel the request only checks that the P45 is ready.
      if (action === "email") await employeesAPI.generateP45(employee._id);
      const url = action === "whatsapp" ? await p45Link(employee, action) : undefined;
      setOpen({ action, employee, url });
    },
    { onError: (failure) => toast.error(p45ErrorText(failure, t)) },
  );

  const title = open ? p45Title(open.employee) : "";
  const dialogs = (
    <>
      {open?.action === "email" && (
        <SendEmailModal
          p45={{ employeeId: open.employee._id, title, employee: open.employee }}
          onSuccess={() => toast.success(t("employees.p45.emailSent"))}
          onClose={close}
        />
      )}
      {open?.url && (
        <SendWhatsappModal
          title={title}
          shareUrl={open.url}
          phone={phoneOf(open.employee)}
          onClose={close}
        />
      )}
      {open?.action === "revoke" && (
        <RevokeLinksModal kind="p45" id={open.employee._id} title={title} onClose={close} />
      )}
    </>
  );

  function run(employee: Leaver, action: P45Action): void {
    if (action === "download") void download(employee);
    else share.run(employee, action);
  }

  return { run, dialogs };
}

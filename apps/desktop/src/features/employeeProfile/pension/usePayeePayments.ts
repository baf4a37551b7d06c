import { toast } from "@quorvex/ui/toast.ts";
import { useAction } from "../../../shared/hooks/useAction.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";
import type { ProfileEmployee, DialogProps } from "../profile.ts";

type List = "trivialCommutationPayments" | "flexiblePensionPayments";
type Send<Input, Name extends List> = (
  id: string,
  body: { itemId?: string; record?: Input },
) => Promise<Pick<ProfileEmployee, Name>>;

/** Adds to and deletes from one of a pension payee's two lists. Each answer holds the whole list. */
export function usePayeePayments<Input, Name extends List>(
  list: Name,
  send: Send<Input, Name>,
  { employee, patch, onClose }: DialogProps,
) {
  const t = useT(texts);
  const key: List = list;
  const change = async (body: { itemId?: string; record?: Input }) =>
    patch({ [list]: (await send(employee._id, body))[list] });

  const add = useAction(
    async (record: Input) => {
      await change({ record });
      toast.success(t(`employeeProfile.${key}.toasts.saved`));
      onClose();
    },
    { fallback: t(`employeeProfile.${key}.toasts.failed`) },
  );
  const remove = useAction(
    async (itemId: string | undefined) => {
      await change({ itemId });
      toast.success(t(`employeeProfile.${key}.toasts.deleted`));
    },
    { fallback: t(`employeeProfile.${key}.toasts.deleteFailed`) },
  );
  return { add: add.attempt, remove: remove.attempt };
}

import { Checkbox } from "@quorvex/ui/Checkbox";
import { DataView } from "@quorvex/ui/DataView";
import { Dialog } from "@quorvex/ui/Dialog";
import { useIsChanged } from "@quorvex/ui/useIsChanged.ts";
import { useState } from "react";
import { formatDate } from "../../../shared/formats/dates.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";
import { SaveFooter } from "../SaveFooter.tsx";
import type { RelatedEmployee } from "@quorvex/contracts/phoneAccess";

interface Props {
  /** Undefined while they load. */
  items: RelatedEmployee[] | undefined;
  error: string;
  onRetry: () => void;
  onInvite: (employeeIds: string[]) => unknown;
  onClose: () => void;
}

/** The same person's records at the account's other companies, which one invitation can cover. */
export function RelatedRecordsDialog({ items, error, onRetry, onInvite, onClose }: Props) {
  const t = useT(texts);
  const [chosen, setChosen] = useState<string[]>([]);
  const isChanged = useIsChanged(chosen);
  const hintOf = ({ start, end, emailMasked, reason }: RelatedEmployee) =>
    [
      `${formatDate(start)} – ${end ? formatDate(end) : t("mobileAccess.related.now")}`,
      emailMasked,
      reason && t(`mobileAccess.related.${reason}`),
    ]
      .filter(Boolean)
      .join(" · ");

  return (
    <Dialog
      title={t("mobileAccess.invite.email")}
      description={items && t("mobileAccess.related.description")}
      onClose={onClose}
      isChanged={isChanged}
      onSubmit={() => onInvite(chosen)}
      footer={<SaveFooter label={t("common.send")} disabled={!items} />}
    >
      <DataView data={items} error={error} onRetry={onRetry}>
        {(related) =>
          related.map((item) => (
            <Checkbox
              key={item.employeeId}
              label={item.companyName}
              hint={hintOf(item)}
              disabled={!item.selectable}
              checked={chosen.includes(item.employeeId)}
              onChange={(checked) =>
                setChosen(
                  checked
                    ? [...chosen, item.employeeId]
                    : chosen.filter((id) => id !== item.employeeId),
                )
              }
            />
          ))
        }
      </DataView>
    </Dialog>
  );
}

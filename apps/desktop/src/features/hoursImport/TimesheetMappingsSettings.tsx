import type { Json } from "@quorvex/contracts/api/route";
import type { MappingView } from "@quorvex/contracts/api/timesheetImports";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { DataView } from "@quorvex/ui/DataView";
import { Draft } from "@quorvex/ui/Draft";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Table } from "@quorvex/ui/Table";
import { TextInput } from "@quorvex/ui/TextInput";
import { FileSpreadsheet } from "lucide-react";
import { useState } from "react";
import { timesheetImportsAPI } from "../../shared/api/services/hours.ts";
import { formatInstantDate } from "../../shared/formats/dates.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { dataOf } from "../../shared/state/lists.ts";
import { errorText } from "./importTexts.ts";
import { MAPPING_NAME_MAX } from "./MappingStage.tsx";
import { texts } from "./texts.ts";

type SavedMapping = Json<MappingView>;

/** The saved column mappings of a company, for its settings. */
export function TimesheetMappingsSettings({ companyId }: { companyId: string }) {
  const t = useT(texts);
  const mappings = useLoad(() => dataOf(timesheetImportsAPI.mappings(companyId)), [companyId]);
  const [renaming, setRenaming] = useState<{ id: string; name: string } | null>(null);
  const change = useAction(
    async (send: () => Promise<unknown>) => {
      await send();
      setRenaming(null);
      mappings.reload();
    },
    { onError: "inline" },
  );
  const saveName = () =>
    renaming &&
    change.attempt(() =>
      timesheetImportsAPI.renameMapping(companyId, renaming.id, renaming.name.trim()),
    );

  function nameCell({ _id: id, name, template }: SavedMapping) {
    if (renaming?.id !== id) return [name, template].filter(Boolean).join(" · ");
    return (
      <Draft isChanged={renaming.name !== name} onTake={saveName}>
        <TextInput
          size="sm"
          hideLabel
          label={t("timesheetImport.settings.name")}
          maxLength={MAPPING_NAME_MAX}
          value={renaming.name}
          onChange={(text) => setRenaming({ id, name: text })}
          onKeyDown={(event) => {
            if (event.key !== "Enter") return;
            // The settings' own form must not be submitted.
            event.preventDefault();
            void saveName();
          }}
        />
      </Draft>
    );
  }

  function actionsCell({ _id: id, name }: SavedMapping) {
    return renaming?.id === id ? (
      <span className="flex justify-end gap-2">
        <Button size="sm" onClick={() => setRenaming(null)}>
          {t("common.cancel")}
        </Button>
        <Button size="sm" variant="primary" onClick={saveName}>
          {t("common.save")}
        </Button>
      </span>
    ) : (
      <span className="flex justify-end gap-1">
        <Button size="sm" variant="ghost" onClick={() => setRenaming({ id, name })}>
          {t("timesheetImport.settings.rename")}
        </Button>
        <Button
          size="sm"
          variant="ghost"
          onClick={() => change.attempt(() => timesheetImportsAPI.deleteMapping(companyId, id))}
        >
          {t("common.delete")}
        </Button>
      </span>
    );
  }

  return (
    <Card
      flush
      title={t("timesheetImport.settings.title")}
      description={t("timesheetImport.settings.description")}
    >
      {change.error && (
        <Banner tone="danger" className="m-4">
          {errorText(t, change.error)}
        </Banner>
      )}
      <DataView
        data={mappings.data}
        error={errorText(t, mappings.error)}
        onRetry={mappings.reload}
        empty={
          <EmptyState compact icon={FileSpreadsheet} title={t("timesheetImport.settings.none")} />
        }
      >
        {(rows) => (
          <Table
            label={t("timesheetImport.settings.title")}
            rows={rows}
            rowKey={({ _id }) => _id}
            columns={[
              { key: "name", header: t("timesheetImport.settings.name"), cell: nameCell },
              {
                key: "used",
                header: t("timesheetImport.settings.lastUsed"),
                cell: ({ lastUsedAt, updatedAt }) => formatInstantDate(lastUsedAt ?? updatedAt),
              },
              {
                key: "actions",
                header: t("common.edit"),
                hideHeader: true,
                align: "right",
                cell: actionsCell,
              },
            ]}
          />
        )}
      </DataView>
    </Card>
  );
}

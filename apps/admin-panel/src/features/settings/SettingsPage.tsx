/*
 * Shows the password card to everyone and, to those who may make changes, the stored settings with
 * a form for adding one. Both the new-setting card and the table rows save through the single
 * `onSave` of the page, which parses the text, sends it and reports in the message line on top. A
 * save invalidates the settings, and the reloaded values then flow back into the rows. Each row
 * keeps its own text, so that reload must be reconciled with what is being typed.
 */
import type { SettingView } from "@quorvex/contracts/api/admin/settings";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { Form, FormActions, FormGrid } from "@quorvex/ui/Form";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { type Column, Table } from "@quorvex/ui/Table";
import { TextInput } from "@quorvex/ui/TextInput";
import { useState } from "react";
import { EmptyRow } from "../../shared/components/EmptyRow.tsx";
import { LoadFailure } from "../../shared/components/LoadFailure.tsx";
import { useMessage } from "../../shared/components/useMessage.tsx";
import { formatDate } from "../../shared/formats.ts";
import { useCanChange } from "../../shared/state/hooks.ts";
import { ChangePasswordCard } from "./ChangePasswordCard.tsx";
import { useGetSettingsQuery, useUpsertSettingMutation } from "./settingsApi.ts";
import { parseValue, valueText } from "./settingValue.ts";

/**
 * Shared by the card and the rows. `saving` covers the page's one mutation, so a save in one place
 * disables the Save buttons everywhere.
 */
interface Saving {
  saving: boolean;
  /**
   * Resolves to whether the save succeeded; failures are reported by the page, not thrown to the
   * caller.
   */
  onSave: (key: string, text: string, description?: string) => Promise<boolean>;
}

function NewSettingCard({ saving, onSave }: Saving) {
  const [key, setKey] = useState("");
  const [text, setText] = useState("");

  async function submit() {
    // A failed save keeps both fields, so nothing has to be typed again.
    if (!(await onSave(key, text))) return;
    setKey("");
    setText("");
  }

  return (
    <Card
      title="Add / update a setting"
      description="These are notes for operators. Quorvex reads none of them, so no value here changes what it does."
    >
      <Form onSubmit={submit}>
        <FormGrid>
          <TextInput label="Key" placeholder="maintenanceMode" value={key} onChange={setKey} />
          <TextInput
            label="Value (JSON or text)"
            placeholder="false"
            value={text}
            onChange={setText}
          />
        </FormGrid>
        <FormActions>
          <p className="mr-auto text-sm text-muted">
            Tip: values like <code>false</code>, <code>12</code> and <code>{'{"x":1}'}</code> are
            stored as JSON.
          </p>
          <Button type="submit" variant="primary" disabled={saving || key === ""}>
            Save
          </Button>
        </FormActions>
      </Form>
    </Card>
  );
}

/** A refetch brings the stored value, but keeps what was typed. */
function SettingRow({ setting, saving, onSave }: Saving & { setting: SettingView }) {
  const { key, value, description } = setting;
  // Compared as text, because a refetch may bring a new object with the same content; { x: 1 }
  // gives the same string each time.
  const stored = valueText(value);
  const [text, setText] = useState(stored);
  // The stored text that this row last took note of, needed to tell an untouched field from an
  // edited one.
  const [lastStored, setLastStored] = useState(stored);
  // Setting state during render makes React render again at once, before the old text is painted.
  // The condition is required: without it, every render would cause another.
  if (stored !== lastStored) {
    setLastStored(stored);
    // Say 12 was stored and 20 arrives. A field still showing "12" changes to "20"; one where "15"
    // was typed keeps "15". The comparison must use the previous stored text, as the new one would
    // differ in both cases.
    if (text === lastStored) setText(stored);
  }
  // The existing description is sent along with the value, since the row offers no field for it.
  return (
    <Form onSubmit={() => onSave(key, text, description)} className="flex-row items-start gap-2">
      <TextInput
        label={`Value of ${key}`}
        hideLabel
        size="sm"
        hint={description}
        className="flex-1"
        value={text}
        onChange={setText}
      />
      <Button type="submit" size="sm" disabled={saving}>
        Save
      </Button>
    </Form>
  );
}

/**
 * A function rather than a constant, because the value cells need the current `saving` and
 * `onSave`.
 */
function columns(saving: Saving): Column<SettingView>[] {
  return [
    { key: "key", header: "Key", cell: ({ key }) => <strong>{key}</strong> },
    {
      key: "value",
      header: "Value",
      width: "55%",
      cell: (setting) => <SettingRow setting={setting} {...saving} />,
    },
    { key: "updated", header: "Updated", cell: ({ updatedAt }) => formatDate(updatedAt) },
  ];
}

export default function SettingsPage() {
  // A viewer comes here for the password only.
  const canChange = useCanChange();
  // Without the right to change settings the request isn't made at all, and the table isn't
  // rendered.
  const settings = useGetSettingsQuery(undefined, { skip: !canChange });
  const [upsert, { isLoading: saving }] = useUpsertSettingMutation();
  const message = useMessage();
  // `attempt` catches the rejection from `unwrap` and gives the boolean that `NewSettingCard`
  // waits for. The text goes through `parseValue`, so "12" is saved as a number and "soon" as a
  // string.
  const onSave: Saving["onSave"] = (key, text, description) =>
    message.attempt("Save failed", async () => {
      await upsert({ key, value: parseValue(text), description }).unwrap();
      message.success(`Saved “${key}”.`);
    });

  return (
    <Page width="narrow">
      <PageHeader title="Settings" />
      {message.line}
      <ChangePasswordCard />
      {canChange && <NewSettingCard saving={saving} onSave={onSave} />}
      <LoadFailure query={settings} />
      {canChange && (
        <Card flush>
          <Table
            label="Settings"
            rows={settings.data ?? []}
            rowKey={({ _id }) => _id}
            columns={columns({ saving, onSave })}
            empty={<EmptyRow loading={settings.isLoading}>No settings yet.</EmptyRow>}
          />
        </Card>
      )}
    </Page>
  );
}

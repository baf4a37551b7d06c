/*
 * Provides the common frame of the company settings. SettingCard shows the title and leaves it to
 * DataView to present the load, its error and the retry; the children function receives the loaded
 * view. SettingForm, placed inside it, adds the save error and either the buttons or the
 * owner-only note.
 */
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { DataView } from "@quorvex/ui/DataView";
import { Form, FormActions, FormError } from "@quorvex/ui/Form";
import { Lock } from "lucide-react";
import type { ReactNode } from "react";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";
import type { SettingState } from "./useSetting.ts";

type Props<View> = {
  title: string;
  description: string;
  badge?: ReactNode;
  setting: SettingState<View>;
  children: (view: View) => ReactNode;
};

/**
 * Generic over the view, so the children function gets the same type that the setting loads.
 */
export function SettingCard<View>({ title, description, badge, setting, children }: Props<View>) {
  return (
    <Card title={title} description={description} actions={badge}>
      <DataView data={setting.view.data} error={setting.loadError} onRetry={setting.view.reload}>
        {children}
      </DataView>
    </Card>
  );
}

export function OwnerOnlyNote({ children }: { children: string }) {
  return (
    <p className="flex items-center gap-2 text-sm text-muted">
      <Lock />
      {children}
    </p>
  );
}

type FormProps = {
  canEdit: boolean;
  /** Shown in place of the buttons to everybody but the account owner. */
  ownerOnly: string;
  error: string;
  /**
   * Reported by the caller, which alone knows how to compare its choice with the stored value. It
   * goes to Form as well as to the save button.
   */
  isChanged: boolean;
  /** For settings that can be saved as they stand, to make a default the company's own. */
  savesUnchanged?: boolean;
  saveLabel?: string;
  onSave: () => unknown;
  /**
   * Placed before the save button, and left out with it when the user can't edit.
   */
  otherAction?: ReactNode;
  children: ReactNode;
};

export function SettingForm({ canEdit, isChanged, children, ...props }: FormProps) {
  const t = useT(texts);
  // The submit handler repeats this check and canEdit, because a form can also be submitted with
  // Enter, even where no button is shown. With savesUnchanged the button is enabled at once, while
  // Form is still told that nothing has changed.
  const canSave = isChanged || props.savesUnchanged === true;
  return (
    <Form isChanged={isChanged} onSubmit={() => canEdit && canSave && props.onSave()}>
      {children}
      <FormError>{props.error}</FormError>
      {canEdit ? (
        <FormActions>
          {props.otherAction}
          <Button type="submit" variant="primary" disabled={!canSave}>
            {props.saveLabel ?? t("common.save")}
          </Button>
        </FormActions>
      ) : (
        <OwnerOnlyNote>{props.ownerOnly}</OwnerOnlyNote>
      )}
    </Form>
  );
}

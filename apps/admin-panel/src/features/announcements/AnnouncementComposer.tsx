import { ANNOUNCEMENT_LIMITS as LIMITS } from "@quorvex/contracts/api/admin/announcements";
import { ANNOUNCEMENT_LEVELS } from "@quorvex/contracts/api/announcements";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { Form, FormActions, FormGrid } from "@quorvex/ui/Form";
import { RadioGroup } from "@quorvex/ui/RadioGroup";
import { Textarea, TextInput } from "@quorvex/ui/TextInput";
import { Send } from "lucide-react";
import { DateTimeInput } from "../../shared/components/DateTimeInput.tsx";
import type { Outcome } from "../../shared/components/useOutcome.tsx";
import { WithPreview } from "../../shared/components/WithPreview.tsx";
import { useKeptForm } from "../../shared/state/drafts.ts";
import { AccountPicker } from "./AccountPicker.tsx";
import { useCreateAnnouncementMutation } from "./announcementApi.ts";
import {
  EMPTY,
  LEVELS,
  problemsOf,
  requestOf,
  ROLE_OPTIONS,
  targetText,
  type Values,
} from "./announcementForm.ts";
import { Preview } from "./Preview.tsx";

const LEVEL_OPTIONS = ANNOUNCEMENT_LEVELS.map((value) => ({
  value,
  label: LEVELS[value].label,
  description: LEVELS[value].hint,
}));

const TARGET_OPTIONS = [
  { value: "all", label: "Everyone" },
  { value: "role", label: "One role" },
  { value: "agent", label: "One account" },
] as const;

export function AnnouncementComposer({ outcome }: { outcome: Outcome }) {
  const [create] = useCreateAnnouncementMutation();
  const form = useKeptForm("announcement", EMPTY, problemsOf);

  function askToSend(values: Values) {
    const request = requestOf(values);
    const audience = targetText(request.target, values.account?.name);
    outcome.ask({
      title: "Send this announcement?",
      description: `“${request.title}” (${LEVELS[request.level].label}) goes to: ${audience}. It can be cancelled afterwards, but not edited.`,
      confirmLabel: "Send",
      fallback: "Could not send.",
      async action() {
        const { live } = await create(request).unwrap();
        form.reset(EMPTY);
        return live
          ? "Sent — connected desktops show it now."
          : "Saved — desktops show it on their next refresh (Redis not reachable for the live send).";
      },
    });
  }

  return (
    <WithPreview title={form.values.title} preview={<Preview {...form.values} />}>
      <Card title="New announcement">
        <Form onSubmit={form.submit(askToSend)}>
          <TextInput label="Title" required maxLength={LIMITS.title} {...form.field("title")} />
          <Textarea label="Text" rows={3} maxLength={LIMITS.body} {...form.field("body")} />
          <FormGrid>
            <RadioGroup label="Level" options={LEVEL_OPTIONS} {...form.field("level")} />
            <div className="flex flex-col gap-4">
              <RadioGroup label="Send to" options={TARGET_OPTIONS} {...form.field("kind")} />
              {form.values.kind === "role" && (
                <CustomSelect
                  label="Role"
                  hideLabel
                  options={ROLE_OPTIONS}
                  {...form.field("role")}
                />
              )}
              {form.values.kind === "agent" && <AccountPicker {...form.field("account")} />}
            </div>
          </FormGrid>
          <FormGrid>
            <TextInput
              label="Link"
              hint="Optional. A path (/companies) or an https:// address."
              {...form.field("link")}
            />
            <DateTimeInput
              label="End date"
              hint="Optional. Without one it runs for 90 days."
              {...form.field("expiresAt")}
            />
          </FormGrid>
          <FormActions>
            <Button type="submit" variant="primary" icon={Send}>
              Send announcement
            </Button>
          </FormActions>
        </Form>
      </Card>
    </WithPreview>
  );
}

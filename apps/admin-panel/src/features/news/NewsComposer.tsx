import {
  NEWS_LIMITS as LIMITS,
  type NewsInput,
  type StoredNews,
} from "@quorvex/contracts/api/admin/news";
import { NEWS_CATEGORIES } from "@quorvex/contracts/api/dashboard";
import { CHANGED_MEANWHILE, digestOf } from "@quorvex/rules/editing/digest";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { changedValues } from "@quorvex/ui/changedValues.ts";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { Field } from "@quorvex/ui/Field";
import { Form, FormActions, FormGrid } from "@quorvex/ui/Form";
import { Textarea, TextInput } from "@quorvex/ui/TextInput";
import { useEffect, useRef, useState } from "react";
import { refusalOf } from "../../shared/api/failure.ts";
import { DateTimeInput } from "../../shared/components/DateTimeInput.tsx";
import type { Outcome } from "../../shared/components/useOutcome.tsx";
import { WithPreview } from "../../shared/components/WithPreview.tsx";
import { useKeptForm } from "../../shared/state/drafts.ts";
import { useCreateNewsMutation, useUpdateNewsMutation } from "./newsApi.ts";
import { problemsOf, requestOf, type Values, valuesOf } from "./newsForm.ts";
import { NewsRichEditor } from "./NewsRichEditor.tsx";
import { Preview } from "./Preview.tsx";

const CATEGORY_OPTIONS = NEWS_CATEGORIES.map((value) => ({ value, label: value }));

/** The name under which `useKeptForm` keeps the values. */
export const NEWS_DRAFT = "news";

interface Props {
  /** Read once: the page gives the composer a new `key` for each item. */
  edited: StoredNews | undefined;
  outcome: Outcome;
  /** After a save, and when the editing is given up. */
  onDone: () => void;
}

export function NewsComposer({ edited, outcome, onDone }: Props) {
  const [create] = useCreateNewsMutation();
  const [update] = useUpdateNewsMutation();
  const [initial] = useState(() => valuesOf(edited));
  const form = useKeptForm(NEWS_DRAFT, initial, (values) => problemsOf(values, !edited), edited);
  const [openingHtml] = useState(form.values.bodyHtml);
  const richText = form.field("bodyHtml");
  /** The last save was refused because somebody else has changed the text. */
  const [replacesText, setReplacesText] = useState(false);
  const titleInput = useRef<HTMLInputElement>(null);

  // Also scrolls up from the list.
  useEffect(() => {
    if (edited) titleInput.current?.focus();
  }, [edited]);

  async function saveEdit({ _id: id, ...loaded }: StoredNews, request: NewsInput) {
    const { bodyHtml = "" } = loaded;
    // Not the opened form's text: an item that has only plain text gets it from there.
    const changes = changedValues(request, { ...requestOf(initial, loaded), bodyHtml });
    const loadedDigest = replacesText ? undefined : digestOf(bodyHtml);
    try {
      await update({ id, ...changes, loadedDigest }).unwrap();
    } catch (error) {
      setReplacesText(refusalOf(error)?.code === CHANGED_MEANWHILE.code);
      throw error;
    }
  }

  function askToSave(values: Values) {
    const request = requestOf(values, edited);
    const question = replacesText ? "Replace the other text with yours?" : "Save the changes?";
    outcome.ask({
      title: edited ? question : "Publish this item?",
      description: request.active
        ? `Every account sees “${request.title}” on its dashboard from the publish date.`
        : `“${request.title}” is not active, so no dashboard shows it.`,
      confirmLabel: edited ? "Save" : "Publish",
      fallback: "Could not save.",
      async action() {
        await (edited ? saveEdit(edited, request) : create(request).unwrap());
        onDone();
        return edited
          ? "Saved — dashboards show the change on their next refresh."
          : "Published — dashboards show it on their next refresh.";
      },
    });
  }

  return (
    <WithPreview title={form.values.title} preview={<Preview {...form.values} />}>
      <Card title={edited ? "Edit item" : "New item"}>
        <Form onSubmit={form.submit(askToSave)}>
          <div className="grid items-start gap-4 @md:grid-cols-[1fr_10rem]">
            <TextInput
              ref={titleInput}
              label="Title"
              required
              maxLength={LIMITS.title}
              inputClassName="scroll-mt-48"
              {...form.field("title")}
            />
            <CustomSelect label="Category" options={CATEGORY_OPTIONS} {...form.field("category")} />
          </div>
          <Field
            label="Text"
            hint="The whole item, which opens from the dashboard."
            error={richText.error}
          >
            {(control) => (
              <NewsRichEditor
                control={control}
                initialHtml={openingHtml}
                onChange={richText.onChange}
              />
            )}
          </Field>
          <FormGrid>
            <Textarea
              label="Summary"
              rows={2}
              maxLength={LIMITS.summary}
              hint="Under the title on the dashboard. Empty: the start of the text."
              {...form.field("summary")}
            />
            <Textarea
              label="Plain text"
              rows={2}
              maxLength={LIMITS.body}
              hint="In the preview here. Readers see it only if the text above is empty."
              {...form.field("body")}
            />
            <TextInput
              label="Cover image"
              placeholder="https://"
              {...form.field("coverImageUrl")}
            />
            <TextInput label="Link" placeholder="/companies or https://" {...form.field("link")} />
            <DateTimeInput
              label="Publish date"
              hint={edited ? "Empty: unchanged." : "Empty: now."}
              {...form.field("publishedAt")}
            />
            <DateTimeInput label="End date" hint="Empty: no end." {...form.field("expiresAt")} />
          </FormGrid>
          <FormActions>
            <Checkbox label="Active" className="mr-auto" {...form.flag("active")} />
            {edited && <Button onClick={onDone}>Discard changes</Button>}
            <Button type="submit" variant="primary">
              {edited ? "Save changes" : "Publish item"}
            </Button>
          </FormActions>
        </Form>
      </Card>
    </WithPreview>
  );
}

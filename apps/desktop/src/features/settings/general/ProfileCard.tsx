/*
 * Shows the profile of the signed-in user. Team members get a read-only list, and every other type
 * gets a form. The form derives its values from the loaded profile through valuesOf, sends the
 * changes through the session slice, and passes the answer back up to ProfileCard. That replaces
 * the loaded profile, so later edits are compared with what the server last returned.
 */
import type { MemberProfile, OwnerProfile } from "@quorvex/contracts/api/auth";
import type { Json } from "@quorvex/contracts/api/route";
import { validateAgentProfile } from "@quorvex/rules/rti/agent";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { changedValues, hasChanges } from "@quorvex/ui/changedValues.ts";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { DataView } from "@quorvex/ui/DataView";
import { DescriptionList } from "@quorvex/ui/DescriptionList";
import { Form, FormActions, FormGrid, FormSection } from "@quorvex/ui/Form";
import { PasswordInput, Textarea, TextInput } from "@quorvex/ui/TextInput";
import { toast } from "@quorvex/ui/toast.ts";
import { useForm } from "@quorvex/ui/useForm.ts";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { authAPI } from "../../../shared/api/services/account.ts";
import { fullName } from "../../../shared/formats/names.ts";
import { useAction } from "../../../shared/hooks/useAction.ts";
import { useLoad } from "../../../shared/hooks/useLoad.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { updateProfile } from "../../../shared/session/authSlice.ts";
import { useAppDispatch } from "../../../shared/state/hooks.ts";
import { storedText } from "../../companies/companyFields.ts";
import { OwnerOnlyNote } from "../../companySettings/SettingCard.tsx";
import { texts } from "../texts.ts";

/**
 * The titles are their own labels and aren't translated, unlike the genders, whose labels are
 * looked up by value.
 */
const TITLES = (["Mr", "Mrs", "Miss"] as const).map((value) => ({ value, label: value }));
const GENDERS = ["male", "female", "other"] as const;

type Owner = Json<OwnerProfile>;

/** There is no form before the profile has loaded: saving an empty one would blank the agent's details. */
export function ProfileCard() {
  const t = useT(texts);
  const profile = useLoad(() => authAPI.getMe(), []);
  // The type narrows the profile to one of its two shapes. After a save the answer replaces the
  // loaded data directly, so no second request is needed.
  return (
    <Card title={t("settings.profile.title")}>
      <DataView
        data={profile.data}
        error={serverErrorText(profile.error, t)}
        onRetry={profile.reload}
      >
        {(person) =>
          person.type === "team" ? (
            <MemberDetails member={person} />
          ) : (
            <ProfileForm owner={person} onSaved={(saved) => profile.setData(() => saved)} />
          )
        }
      </DataView>
    </Card>
  );
}

/**
 * Has no inputs, and the note below the list says who can make changes.
 */
function MemberDetails({ member }: { member: MemberProfile }) {
  const t = useT(texts);
  const items = [
    { label: t("settings.profile.name"), value: fullName(member) },
    { label: t("settings.profile.email"), value: member.email },
  ];
  return (
    <>
      <DescriptionList columns={2} items={items} />
      <OwnerOnlyNote>{t("settings.profile.readOnly")}</OwnerOnlyNote>
    </>
  );
}

/**
 * Turns a profile into form values, with an empty string for whatever is missing. It supplies the
 * first values, the baseline for finding changes and the values after a save, so all three follow
 * the same rules. The gateway password starts empty, and only a typed one differs from the
 * baseline.
 */
function valuesOf(owner: Owner) {
  // The default applies only if the title is undefined.
  const { title = "Mr" } = owner;
  // Without a stored gender, "Miss" gives "female", and a missing title becomes "Mr" and so gives
  // "male". The baseline holds the same derived value, so it doesn't count as an edit by itself.
  return {
    title,
    // Registration asks only for the title.
    gender: owner.gender ?? (title === "Mr" ? "male" : "female"),
    firstName: owner.firstName ?? "",
    lastName: owner.lastName ?? "",
    agentName: owner.agentName ?? "",
    payeAgentIdCode: owner.payeAgentIdCode ?? "",
    agentGatewayIdentifier: owner.agentGatewayIdentifier ?? "",
    agentGatewayPassword: "",
    companyFullAddress: storedText(owner.companyFullAddress),
    companyPostcode: storedText(owner.companyPostcode),
  };
}

/**
 * The owner prop is both the source of the first values and the baseline, so it has to be replaced
 * after each save. That is what onSaved is for.
 */
function ProfileForm({ owner, onSaved }: { owner: Owner; onSaved: (saved: Owner) => void }) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const isAgent = owner.type === "agent";
  // Only agents are validated. The list of problems becomes an object keyed by field, as useForm
  // expects. If a field has two problems, the later one is shown, because Object.fromEntries keeps
  // the last entry of a key.
  const form = useForm(valuesOf(owner), (values) =>
    isAgent
      ? Object.fromEntries(
          validateAgentProfile(values).map(({ field, code }) => [
            field,
            t.find(`companyRefs.${code}`),
          ]),
        )
      : {},
  );
  // The same action serves agents and employers. For an employer the agent fields aren't on
  // screen, so they stay equal to the baseline.
  const handleSaveProfile = useAction(
    async (values: ReturnType<typeof valuesOf>) => {
      // Compares the values with the loaded profile so that the request carries the changes.
      // unwrap throws if the update is rejected, which skips the steps below and leaves the user's
      // input in place.
      const { data } = await dispatch(
        updateProfile(changedValues(values, valuesOf(owner))),
      ).unwrap();
      // Takes the values from the server's answer rather than from the input, so the form shows
      // what was stored. It also empties the password field.
      form.reset(valuesOf(data));
      // Moves the baseline to the same answer. Without this, the form would still be compared with
      // the old profile and count as changed.
      onSaved(data);
      toast.success(t("settings.profileSaved"));
    },
    {
      // A code with a text under companyRefs, the same texts that the local validation uses, gets
      // that text. Otherwise the general error text is shown, with the profile's own message as
      // its fallback.
      onError: (failure) =>
        toast.error(
          t.find(`companyRefs.${failure.code}`) ??
            serverErrorText(failure, t, t("settings.profileSaveError")),
        ),
    },
  );

  // The email is shown for information only: it is disabled, comes straight from owner and isn't
  // part of the form values, so a save never includes it. The gateway section is there for every
  // owner, the agent section only for agents.
  return (
    <Form
      onSubmit={form.submit(handleSaveProfile.attempt)}
      isChanged={hasChanges(form.values, valuesOf(owner))}
    >
      <FormSection title={t("settings.profile.personal")}>
        <FormGrid>
          <TextInput label={t("settings.profile.firstName")} {...form.field("firstName")} />
          <TextInput label={t("settings.profile.lastName")} {...form.field("lastName")} />
          <CustomSelect
            label={t("settings.profile.personTitle")}
            options={TITLES}
            {...form.field("title")}
          />
          <CustomSelect
            label={t("settings.profile.gender")}
            options={GENDERS.map((value) => ({
              value,
              label: t(`settings.profile.genders.${value}`),
            }))}
            {...form.field("gender")}
          />
          <TextInput
            label={t("settings.profile.email")}
            disabled
            value={owner.email ?? ""}
            onChange={() => {}}
          />
        </FormGrid>
      </FormSection>
      {isAgent && (
        <FormSection
          title={t("settings.profile.agent")}
          description={t("settings.profile.agentNote")}
        >
          <FormGrid>
            <TextInput label={t("settings.profile.agentName")} {...form.field("agentName")} />
            <TextInput label={t("settings.profile.agentId")} {...form.field("payeAgentIdCode")} />
            <Textarea
              label={t("settings.profile.address")}
              rows={2}
              {...form.field("companyFullAddress")}
            />
            <TextInput label={t("settings.profile.postcode")} {...form.field("companyPostcode")} />
          </FormGrid>
        </FormSection>
      )}
      <FormSection title={t("settings.profile.gateway")}>
        <FormGrid>
          <TextInput
            label={t("settings.profile.gatewayId")}
            autoComplete="off"
            {...form.field("agentGatewayIdentifier")}
          />
          <PasswordInput
            label={t("settings.profile.gatewayPassword")}
            hint={owner.agentGatewayPasswordSet ? t("settings.passwordKept") : undefined}
            autoComplete="new-password"
            {...form.field("agentGatewayPassword")}
          />
        </FormGrid>
      </FormSection>
      <FormActions>
        <Button type="submit" variant="primary">
          {t("settings.profile.save")}
        </Button>
      </FormActions>
    </Form>
  );
}

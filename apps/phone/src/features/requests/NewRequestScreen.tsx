/*
 * Lets a client pick what kind of request to make and then shows the form for that kind on the
 * same route. The kind comes from local state or from the `kind` parameter in the address, and
 * only a kind offered to the current role counts. With a kind, a link and the right to make
 * requests, the form replaces the list of cards. In every other case the cards render inside the
 * link gate, which gets the same link state and right.
 */
import { EMPLOYEE_KINDS, EMPLOYER_GENERAL_KINDS } from "@quorvex/contracts/serviceRequest";
import { router } from "expo-router";
import { useState } from "react";
import { Header } from "../../components/Header";
import { LinkGate } from "../../components/LinkGate";
import { ListSurface } from "../../components/ListSurface";
import { RadioCard } from "../../components/RadioCard";
import { Screen } from "../../components/Screen";
import { TextLink } from "../../components/TextLink";
import { useActiveLink } from "../../hooks/useActiveLink";
import { useT } from "../../i18n/language";
import { goBack, useParam } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";
import type { ShortKind } from "./requestDraft";
import { RequestForm } from "./RequestForm";
import { KINDS } from "./requestLook";

const ICONS = {
  payslip_query: "receipt",
  details_change: "user",
  document_request: "doc",
  question: "chat",
  correction: "alert",
  support: "help",
} as const;

/** The choice of a kind, then its form. */
export function NewRequestScreen() {
  const t = useT();
  const active = useActiveLink();
  const { linkId, isEmployer, canRequests } = active;
  const opened = {
    publicationId: useParam("publicationId"),
    batchId: useParam("batchId"),
    employeeId: useParam("employeeId"),
  };
  const askedKind = useParam("kind");
  const offered: readonly ShortKind[] = isEmployer ? EMPLOYER_GENERAL_KINDS : EMPLOYEE_KINDS;
  // Set by pressing a card. It stays undefined when the address alone named the kind, and `leave`
  // below relies on that difference.
  const [chosen, setChosen] = useState<ShortKind>();
  /** The address names the form too, so that the lock can lead back to it. */
  function choose(one: ShortKind | undefined): void {
    setChosen(one);
    router.setParams({ kind: one });
  }
  // A kind from the address that this role is not offered gives undefined, so the cards show
  // instead of a form.
  const kind = offered.find((one) => one === (chosen ?? askedKind));

  if (linkId && canRequests && kind) {
    // Leaving a form picked here returns to the cards, and `choose` must clear the address too, or
    // `askedKind` would reopen the form. A form opened by its address has no cards behind it, so
    // it goes back a screen.
    const leave = (): void => (chosen ? choose(undefined) : goBack());
    // Keyed by link, so switching link mounts a new form instead of carrying state over from the
    // old one.
    return <RequestForm key={linkId} linkId={linkId} kind={kind} opened={opened} onLeave={leave} />;
  }
  return (
    <Screen background="bg" statusBar="light">
      <ListSurface header={<Header flat title={t("requests.new")} onBack={() => goBack()} />}>
        <LinkGate state={active} isAllowed={canRequests} text={t("requests.noAccess")}>
          {offered.map((one) => (
            <RadioCard
              key={one}
              testID={`request.kind.${one}`}
              icon={ICONS[one]}
              title={t(KINDS[one].label)}
              subtitle={t(`${KINDS[one].label}Desc`)}
              onPress={() => choose(one)}
            />
          ))}
          {isEmployer && (
            <TextLink
              label={t("requests.staffChangesHint")}
              onPress={() => router.push(PATHS.staff)}
            />
          )}
        </LinkGate>
      </ListSurface>
    </Screen>
  );
}

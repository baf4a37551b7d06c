/** The active link, for the employee's screens, the employer's, and the ones that they share. */
import type { LinkKind } from "@quorvex/contracts/phoneAccess";
import { ukToday } from "@quorvex/rules/calendar/days";
import { useEffect, useRef, useSyncExternalStore } from "react";
import { getMe } from "../api/me";
import {
  actionFlags,
  hasRequestsClosed,
  isFormer,
  type LinkScope,
  resolveLink,
} from "../lib/activeLink";
import { onActiveChange, peekLinkId, setActive } from "../session/role";
import { useQuery } from "./useQuery";

export const useMe = () => useQuery("me", getMe);

function useLink(scope: LinkScope) {
  const { data: me, error, loading, refetch } = useMe();
  const link = resolveLink(me, scope, useSyncExternalStore(onActiveChange, peekLinkId));
  return {
    me,
    link,
    linkId: link?.linkId ?? null,
    company: link?.company ?? null,
    companies: me?.companies ?? [],
    /** Only while there is no account view. */
    error: me ? null : error,
    loading,
    refetch,
  };
}

export type LinkState = ReturnType<typeof useLink>;

export function useEmployment() {
  const state = useLink("employee");
  return { ...state, former: isFormer(state.link) };
}

export function useEmployer() {
  const state = useLink("employer");
  const { link, linkId, companies } = state;
  const entry = companies.find(({ roles }) => roles.some((role) => role.linkId === linkId));
  return {
    ...state,
    ...actionFlags(link),
    role: link && (link.role ?? "owner"),
    /** The person is also an employee of this company. */
    dual: (entry?.roles.length ?? 0) > 1,
  };
}

export function useActiveLink() {
  const state = useLink("either");
  const role = state.link?.kind ?? null;
  const flags = actionFlags(state.link);
  return {
    ...state,
    ...flags,
    /** Also false for somebody who has left long ago, and whom the server refuses. */
    mayOpenRequest: flags.canRequests && !hasRequestsClosed(state.link, ukToday()),
    role,
    isEmployer: role === "employer",
  };
}

/**
 * A role's home calls this, so that the shared screens (requests, chat) use the home's link. Also when the home goes on
 * with another company because access to its first one has ended.
 */
export function useRoleHome(role: LinkKind, linkId: string | null): void {
  const stored = useRef<string | null>(null);
  useEffect(() => {
    const open = peekLinkId();
    // Any other link is somebody's switch, which the home that it is replacing must not undo.
    const isOwn = stored.current === null || stored.current === open || linkId === open;
    if (linkId === null || !isOwn) return;
    stored.current = linkId;
    setActive(role, linkId);
  }, [role, linkId]);
}

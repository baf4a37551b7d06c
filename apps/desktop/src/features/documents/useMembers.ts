import { useEffect, useEffectEvent } from "react";
import { useAppDispatch, useAppSelector } from "../../shared/state/hooks.ts";
import { fetchTeams } from "../../shared/state/slices/teams.ts";
import { type MemberOption, memberOption } from "./teamShares.ts";

/** The team, fetched once if the store doesn't have it. The server lists it for account owners only. */
export function useMembers(isOwner: boolean): MemberOption[] {
  const dispatch = useAppDispatch();
  const members = useAppSelector((state) => state.teams.items);
  const fetchIfMissing = useEffectEvent(() => {
    if (members.length === 0) void dispatch(fetchTeams());
  });
  useEffect(() => {
    if (isOwner) fetchIfMissing();
  }, [isOwner]);
  return members.map(memberOption);
}

import { useUser } from "../../shared/session/useSession.ts";

/** The account owner may change every file and folder; a team member only their own. */
export function useMayChange(): (record: { ownerId: string }) => boolean {
  const user = useUser();
  return ({ ownerId }) => user?.type !== "team" || ownerId === user._id;
}

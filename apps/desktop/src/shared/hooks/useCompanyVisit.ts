import { useEffect } from "react";
import { useAppDispatch } from "../state/hooks.ts";
import { companyVisited } from "../state/slices/employees.ts";

/** Remembers whose employees are on screen, so that the guide can lead back to that company. */
export function useCompanyVisit(companyId: string | undefined): void {
  const dispatch = useAppDispatch();
  useEffect(() => {
    if (companyId) dispatch(companyVisited(companyId));
  }, [companyId, dispatch]);
}

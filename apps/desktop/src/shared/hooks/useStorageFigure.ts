import { useEffect, useMemo } from "react";
import { useAppDispatch, useAppSelector } from "../state/hooks.ts";
import {
  fetchStats,
  selectFilesStats,
  type StorageFigure,
  storageFigure,
} from "../state/slices/files.ts";

/** Loads the storage statistics once; uploads and deletions keep them current. Null: show nothing. */
export function useStorageFigure(): StorageFigure | null {
  const dispatch = useAppDispatch();
  const stats = useAppSelector(selectFilesStats);
  useEffect(() => void dispatch(fetchStats()), [dispatch]);
  return useMemo(() => storageFigure(stats), [stats]);
}

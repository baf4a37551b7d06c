import { useEffect, useEffectEvent, useRef, useState } from "react";
import { IS_DESIGN } from "../api/buildConfig";
import { type PickedFile, pickFile, type PickKind } from "../device/pickers";
import { storeFile, type UploadCalls } from "../lib/uploadFile";
import { keep, peekKept, subscribe } from "../session/keptWork";
import { getEpoch } from "../session/session";

export interface UploadItem extends PickedFile {
  id: string;
  /** Null until the object store has the file. A retry then only completes the upload, which counts once. */
  fileId: string | null;
  status: "uploading" | "done" | "error";
  /** With "error". */
  failure?: unknown;
}

export type UploadError = "toobig" | "toomany" | "picker";

interface UploadOptions extends UploadCalls {
  /** The largest file, in bytes. */
  max?: number;
  /** The most items that are uploading or done. */
  maxCount?: number;
  /** Keeps the items as `useKept` does. */
  keptKey?: string;
}

const MAX_FILE_BYTES = 10 * 1024 * 1024;
let itemsMade = 0;

const newId = (): string => `u${Date.now()}_${++itemsMade}`;
const countLive = (items: UploadItem[]): number =>
  items.filter(({ status }) => status !== "error").length;

/** The screen that watched an upload has gone, so the upload has to be repeated. */
function keptItems(key: string | undefined): UploadItem[] {
  const items = (key && (peekKept(key) as UploadItem[] | undefined)) || [];
  return items.map((item) => (item.status === "uploading" ? { ...item, status: "error" } : item));
}

/** Picks files and sends them straight to the object store. The caller passes its feature's two calls. */
export function useUpload(options: UploadOptions) {
  const { max = MAX_FILE_BYTES, maxCount = 5, keptKey } = options;
  const [items, setItems] = useState(() => keptItems(keptKey));
  const [epoch] = useState(getEpoch);
  useEffect(() => {
    if (keptKey) keep(keptKey, items, epoch);
  }, [keptKey, items, epoch]);
  const [error, setError] = useState<UploadError | null>(null);
  // Pickers and uploads end in any order, so each reads the newest list.
  const latest = useRef(items);

  function store(next: UploadItem[]): void {
    latest.current = next;
    setItems(next);
  }

  // A form that was sent or discarded takes its files with it, also while its screen is still there.
  const followKept = useEffectEvent(() => {
    if (keptKey && peekKept(keptKey) === undefined && latest.current.length > 0) store([]);
  });
  useEffect(() => subscribe(() => followKept()), []);

  function patch(id: string, change: Partial<UploadItem>): void {
    store(latest.current.map((item) => (item.id === id ? { ...item, ...change } : item)));
  }

  async function upload(item: UploadItem): Promise<void> {
    patch(item.id, { status: "uploading" });
    try {
      const fileId = item.fileId ?? (await storeFile(item, options));
      patch(item.id, { fileId });
      await options.complete(fileId);
      patch(item.id, { status: "done" });
    } catch (failure) {
      patch(item.id, { status: "error", failure });
    }
  }

  function add(file: PickedFile): void {
    if (file.size > max) return setError("toobig");
    if (countLive(latest.current) >= maxCount) return setError("toomany");
    const item: UploadItem = { ...file, id: newId(), fileId: null, status: "uploading" };
    store([...latest.current, item]);
    void upload(item);
  }

  return {
    items,
    error,
    ids: items.flatMap(({ status, fileId }) => (status === "done" && fileId ? [fileId] : [])),
    uploading: items.some(({ status }) => status === "uploading"),
    hasFailed: items.some(({ status }) => status === "error"),
    full: countLive(items) >= maxCount,
    /** Resolves once the file has been added; its upload goes on by itself. */
    pick: async (kind: PickKind): Promise<void> => {
      setError(IS_DESIGN ? "picker" : null);
      const file = IS_DESIGN ? null : await pickFile(kind).catch(() => setError("picker"));
      if (file) add(file);
    },
    retry: (id: string): void => {
      const item = latest.current.find((one) => one.id === id && one.status === "error");
      if (item && countLive(latest.current) >= maxCount) setError("toomany");
      else if (item) void upload(item);
    },
    remove: (id: string): void => store(latest.current.filter((item) => item.id !== id)),
    reset: (): void => {
      store([]);
      setError(null);
    },
  };
}

export type Upload = ReturnType<typeof useUpload>;

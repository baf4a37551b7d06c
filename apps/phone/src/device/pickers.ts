/*
 * Opens one of three system pickers and brings its result into one shape. pickFile takes the first
 * asset, fills in a missing name or type, and measures the file itself instead of passing on the
 * picker's size. A refused camera permission or a failed measurement rejects; only a cancelled
 * picker gives null.
 */
import { getDocumentAsync } from "expo-document-picker";
import {
  launchCameraAsync,
  launchImageLibraryAsync,
  requestCameraPermissionsAsync,
} from "expo-image-picker";
import { localFiles } from "./localFiles";

export type PickKind = "camera" | "photos" | "file";

export interface PickedFile {
  uri: string;
  name: string;
  mime: string;
  /** The bytes that will be sent: the upload's length is signed. */
  size: number;
}

/**
 * What the pickers' results have in common: images carry `fileName`, documents carry `name`.
 */
interface Asset {
  uri: string;
  fileName?: string | null;
  name?: string;
  mimeType?: string;
}

const PHOTO = { quality: 0.8 };

async function openPicker(kind: PickKind): Promise<{ assets: Asset[] | null }> {
  if (kind === "file") return getDocumentAsync({ copyToCacheDirectory: true });
  if (kind === "photos") return launchImageLibraryAsync(PHOTO);
  if (!(await requestCameraPermissionsAsync()).granted) throw new Error("no camera permission");
  return launchCameraAsync(PHOTO);
}

/** Resolves null if the person cancels. */
export async function pickFile(kind: PickKind): Promise<PickedFile | null> {
  // A cancelled picker has null for its assets, which ends up as undefined here.
  const asset = (await openPicker(kind)).assets?.[0];
  if (!asset?.uri) return null;
  return {
    uri: asset.uri,
    name: asset.fileName || asset.name || asset.uri.split("/").at(-1) || "upload",
    mime: asset.mimeType || "application/octet-stream",
    size: await localFiles.measure(asset.uri),
  };
}

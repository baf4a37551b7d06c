import { Unmatched } from "expo-router";
import type * as GalleryModule from "../features/gallery/Gallery";

// The bundler replaces the variable and drops the dead branch, so other builds don't contain the gallery.
export default process.env.EXPO_PUBLIC_APP_ENV === "development"
  ? (require("../features/gallery/Gallery") as typeof GalleryModule).Gallery
  : Unmatched;

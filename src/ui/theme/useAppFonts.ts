/*
 * Registers the bundled font files with the document and tells a component when they are ready.
 * The first mount starts the load, and later mounts wait on the same promise. The result turns
 * true only once every face has loaded, and a single failure yields an error instead.
 */
import bricolage700 from "@fontsource/bricolage-grotesque/files/bricolage-grotesque-latin-700-normal.woff2";
import bricolage800 from "@fontsource/bricolage-grotesque/files/bricolage-grotesque-latin-800-normal.woff2";
import outfit400 from "@fontsource/outfit/files/outfit-latin-400-normal.woff2";
import outfit500 from "@fontsource/outfit/files/outfit-latin-500-normal.woff2";
import outfit600 from "@fontsource/outfit/files/outfit-latin-600-normal.woff2";
import outfit700 from "@fontsource/outfit/files/outfit-latin-700-normal.woff2";
import outfit800 from "@fontsource/outfit/files/outfit-latin-800-normal.woff2";
import { useEffect, useState } from "react";
import {
  DISPLAY_FONT_WEIGHTS,
  displayFontFamily,
  fonts,
  UI_FONT_WEIGHTS,
  uiFontFamily,
} from "./typography.ts";

/**
 * Looked up by the weights listed in typography.ts, so a weight added there needs its file here.
 */
const UI_FILES = { 400: outfit400, 500: outfit500, 600: outfit600, 700: outfit700, 800: outfit800 };
const DISPLAY_FILES = { 700: bricolage700, 800: bricolage800 };

/**
 * A face must be in the document's set before styles can use its family. The same file is
 * registered twice for the interface, for example as "Outfit_600" and as "Outfit" with weight 600.
 */
function loadFace(family: string, file: string, weight: number): Promise<FontFace> {
  const face = new FontFace(family, `url("${file}")`, { weight: String(weight) });
  document.fonts.add(face);
  return face.load();
}

/** The interface faces also form one family, so that a plain `font-weight` in a style sheet picks them. */
function loadFaces(): Promise<FontFace[]> {
  return Promise.all([
    ...UI_FONT_WEIGHTS.map((weight) => loadFace(uiFontFamily(weight), UI_FILES[weight], weight)),
    ...UI_FONT_WEIGHTS.map((weight) => loadFace(fonts.sans, UI_FILES[weight], weight)),
    ...DISPLAY_FONT_WEIGHTS.map((weight) =>
      loadFace(displayFontFamily(weight), DISPLAY_FILES[weight], weight),
    ),
  ]);
}

/**
 * Kept outside the hook so that several components, or a remount, don't register the faces again.
 */
let loading: Promise<unknown> | undefined;

/**
 * False with null means that loading is still under way; false with an error means that it failed.
 */
type FontsResult = [loaded: boolean, error: Error | null];

export function useAppFonts(): FontsResult {
  const [result, setResult] = useState<FontsResult>([false, null]);
  useEffect(() => {
    loading ??= loadFaces();
    loading.then(
      () => setResult([true, null]),
      (cause: unknown) => setResult([false, new Error("No se pudieron cargar las fuentes.", { cause })]),
    );
  }, []);
  return result;
}

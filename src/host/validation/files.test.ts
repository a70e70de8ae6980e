/*
 * Fixes what the parsers make of a page's requests to save a file or print a PDF, by their results
 * and their error messages. `save` starts from a valid request, so each case names only the field
 * it changes.
 */
import { describe, expect, it } from "vitest";
import { parseHtmlToPdfInput, parseSaveFileInput } from "./files.ts";

const save = (fields: object) =>
  parseSaveFileInput({ suggestedName: "a.txt", mimeType: "text/plain", base64: "aG9sYQ==", ...fields });

describe("a Save-as request", () => {
  // Only the part after the last slash of either kind counts. `?` and the tab each become `_`, and
  // `Con` gets a prefix because Windows reserves that name with any extension. The long name is
  // cut to 120 characters, 116 and the extension.
  it.each([
    ["C:\\Windows/..\\corte.PDF", "corte.pdf"],
    [" ..ventas..de hoy?\t.csv. ", "ventas.de hoy__.csv"],
    ["Con.json", "_Con.json"],
    ["reporte.html", "reporte.html"],
    [`${"a".repeat(200)}.pdf`, `${"a".repeat(116)}.pdf`],
  ])("makes a plain file name of %j", (suggestedName, fileName) => {
    expect(save({ suggestedName }).fileName).toBe(fileName);
  });

  it.each([
    [
      { suggestedName: "a.exe" },
      "Extension de archivo no permitida (solo .pdf .csv .json .txt .png .zip .html).",
    ],
    [{ suggestedName: ".pdf" }, "Extension de archivo no permitida"],
    [{ suggestedName: ". .pdf" }, "Nombre de archivo invalido."],
    [{ mimeType: "text/plain\n" }, "Tipo MIME invalido."],
    [{ base64: null }, "Los datos deben venir en base64."],
    [{ base64: "" }, "No hay datos que guardar."],
    [{ base64: "aG9s\nYQ=" }, "Base64 invalido."],
    [{ base64: "aG9sYQ" }, "Base64 invalido."],
    [{ base64: "a===" }, "Base64 invalido."],
  ])("refuses %j", (fields, message) => {
    // A string given to `toThrow` need only be part of the message. The base64 with a line break
    // has a valid length, 8, so the character itself must be what fails.
    expect(() => save(fields)).toThrow(message);
  });

  it("takes 25 MB and not a byte more", () => {
    // 25 × 1,048,576 is 26,214,400, counted on the decoded bytes and not on the longer base64.
    const ofSize = (size: number) => save({ base64: Buffer.alloc(size).toString("base64") });
    expect(ofSize(26_214_400).bytes.length).toBe(26_214_400);
    expect(() => ofSize(26_214_401)).toThrow("El archivo excede 25 MB.");
  });
});

it("a PDF request defaults to Letter and counts its HTML in bytes", () => {
  expect(parseHtmlToPdfInput({ html: "<p>" })).toEqual({ html: "<p>", pageSize: "Letter" });
  expect(() => parseHtmlToPdfInput([])).toThrow("Parametros de PDF invalido.");
  // `ñ` takes two bytes in UTF-8, which makes 5,242,882, two over the limit, though the characters
  // are only about half of it.
  expect(() => parseHtmlToPdfInput({ html: "ñ".repeat(2_621_441) })).toThrow("El HTML excede 5 MB.");
  // A missing size means Letter, but an explicit null is refused, and so is lower case.
  for (const pageSize of ["a4", null]) {
    expect(() => parseHtmlToPdfInput({ html: "<p>", pageSize })).toThrow(
      "Tamano de hoja invalido (Letter o A4).",
    );
  }
});

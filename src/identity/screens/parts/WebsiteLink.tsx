import { websitePage } from "#src/store/api/website.ts";

/** The host opens it in the system's browser. */
export function WebsiteLink({ path, label }: { path: string; label: string }) {
  return (
    <a href={websitePage(path)} target="_blank" rel="noreferrer" style={{ color: "var(--brandTx)" }}>
      {label}
    </a>
  );
}

import { useState } from "react";
import type { Admin } from "./useAdminScreen.ts";

/** The branch that a screen works on: the session's until another is chosen. Empty while there is none. */
export function useBranchChoice({ branches, session }: Admin): [string, (branchId: string) => void] {
  const [chosen, choose] = useState("");
  const initial = branches.find(({ id }) => id === session?.branchId) ?? branches[0];
  return [chosen || (initial?.id ?? ""), choose];
}

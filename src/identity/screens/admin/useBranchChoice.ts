import { useState } from "react";
import type { Admin } from "./useAdminScreen.ts";

/** The branch that a screen works on: the employee's own until another is chosen. */
export function useBranchChoice({ ownBranchId }: Admin): [string, (branchId: string) => void] {
  const [chosen, choose] = useState("");
  return [chosen || ownBranchId, choose];
}

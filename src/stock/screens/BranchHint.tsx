import { branchNameOf } from "#src/identity/rules/reachableBranches.ts";
import { Muted } from "#src/ui/display/Text.tsx";

interface BranchHintProps {
  branches: readonly { id: string; name: string }[];
  branchId: string | null;
}

/** Branches name their dishes and articles alike; with more than one, this tells them apart. */
export function BranchHint({ branches, branchId }: BranchHintProps) {
  return branches.length > 1 && <Muted>{branchNameOf(branches, branchId)}</Muted>;
}

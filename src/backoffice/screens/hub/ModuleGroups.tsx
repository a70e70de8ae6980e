/*
 * Sorts the modules it is given into titled sections, in the order of ADMIN_GROUPS, and reports a
 * pressed row to the caller.
 */
import { ListCard } from "#src/ui/display/Card.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import { ADMIN_GROUP_LABELS, ADMIN_GROUPS, type AdminModule } from "../../rules/hub/adminModules.ts";

interface ModuleGroupsProps {
  modules: readonly AdminModule[];
  selectedId: string | null;
  onOpen(module: AdminModule): void;
}

export function ModuleGroups({ modules, selectedId, onOpen }: ModuleGroupsProps) {
  return ADMIN_GROUPS.map((group) => {
    // The filter keeps the order of the modules within a group. A module whose group is missing
    // from ADMIN_GROUPS would not be drawn.
    const members = modules.filter((module) => module.group === group);
    // A group without modules leaves out its title too.
    if (members.length === 0) return null;
    return (
      <Section key={group} title={ADMIN_GROUP_LABELS[group]}>
        <ListCard>
          {members.map((module) => (
            <ListRow
              key={module.id}
              icon={module.icon}
              tone={module.id === selectedId ? "accent" : "neutral"}
              title={module.title}
              subtitle={module.description}
              accessibilityLabel={module.title}
              selected={module.id === selectedId}
              onPress={() => onOpen(module)}
            />
          ))}
        </ListCard>
      </Section>
    );
  });
}

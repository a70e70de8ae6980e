import type { Organization } from "./organization.ts";

/**
 * Gives a feature its own state in every organization, made on first use and saved with the rest,
 * so it must be plain JSON. The result reads that state: `stock(organization).articles.push(article)`.
 */
export function defineSection<State extends object>(name: string, create: () => State) {
  return (organization: Organization): State => {
    organization.sections[name] ??= create();
    return organization.sections[name] as State;
  };
}

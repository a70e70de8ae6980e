import { expect } from "vitest";
import { dumpDatabase, INJECTED_FAILURE, type TestDatabase } from "./testDatabase.ts";

/**
 * Runs the action with its first statement failing, then its second, and so on, expecting each time
 * that the failure is reported and nothing is stored. Gives the result of the run that gets through.
 */
export async function expectAllOrNothing<T>(db: TestDatabase, action: () => Promise<T>): Promise<T> {
  const before = await dumpDatabase(db);
  for (let failing = 1; ; failing += 1) {
    db.statements.length = 0;
    db.failStatement(failing);
    const [outcome] = await Promise.allSettled([action()]);
    db.failStatement(null);
    const sabotaged = db.statements[failing - 1];

    if (sabotaged === undefined) {
      if (outcome.status === "rejected") throw outcome.reason;
      return outcome.value;
    }
    const when = `after a failure of: ${sabotaged}`;
    expect(outcome, when).toMatchObject({ status: "rejected", reason: { message: INJECTED_FAILURE } });
    expect(await dumpDatabase(db), when).toEqual(before);
  }
}

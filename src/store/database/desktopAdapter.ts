/*
 * Adapts the desktop bridge's database calls to the app's own handle. Each statement looks up the
 * current transaction id as it is sent, and goes to the bridge's `tx` group when there is one.
 * Plain transactions set that id on the shared handle, while exclusive ones pass their work a
 * handle of its own.
 */
import type { DesktopBridgeDatabase, TolmarDesktop } from "#src/bridge/records.ts";
import type { LocalDatabase, SqlHandle } from "./localDatabase.ts";

/** Turns the bridge's `db` group into a handle; its whole job is to send each statement with the right id. */
export function createDesktopDatabase({ db }: Pick<TolmarDesktop, "db">): LocalDatabase {
  let plainTransactionId: string | null = null;

  async function transact(exclusive: boolean, work: (id: string) => Promise<unknown>): Promise<void> {
    const id = await db.beginTransaction(exclusive);
    try {
      await work(id);
    } catch (error) {
      await db.endTransaction(id, false);
      throw error;
    }
    // Outside the `try`, so that a failure while ending the transaction does not end it a second
    // time.
    await db.endTransaction(id, true);
  }

  return {
    ...routeStatements(db, () => plainTransactionId),
    withTransactionAsync: (work) =>
      transact(false, async (id) => {
        plainTransactionId = id;
        try {
          await work();
        } finally {
          plainTransactionId = null;
        }
      }),
    // The id is fixed in the handle given to `work`; statements sent through the outer handle
    // meanwhile do not join this transaction.
    withExclusiveTransactionAsync: (work) => transact(true, (id) => work(routeStatements(db, () => id))),
  };
}

function routeStatements(db: DesktopBridgeDatabase, transactionId: () => string | null): SqlHandle {
  return {
    execAsync(sql) {
      const id = transactionId();
      return id ? db.tx.execAsync(id, sql) : db.execAsync(sql);
    },
    runAsync(sql, ...params) {
      const id = transactionId();
      return id ? db.tx.runAsync(id, sql, ...params) : db.runAsync(sql, ...params);
    },
    getFirstAsync(sql, ...params) {
      const id = transactionId();
      return id ? db.tx.getFirstAsync(id, sql, ...params) : db.getFirstAsync(sql, ...params);
    },
    getAllAsync(sql, ...params) {
      const id = transactionId();
      return id ? db.tx.getAllAsync(id, sql, ...params) : db.getAllAsync(sql, ...params);
    },
  };
}

import { type ReactNode, useEffect } from "react";
import { watchIdleTime } from "./watchIdleTime.ts";

/** Signs out an employee who has walked away, so that nobody works on under his rights. */
export function AutoLockProvider({ children }: { children: ReactNode }) {
  useEffect(watchIdleTime, []);
  return children;
}

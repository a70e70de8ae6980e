const BLANK = /\s/;
const WORD = /\w*/y;

/** Moves through an SQL text. Each step takes a position and gives the position after what it skipped. */
export interface SqlCursor {
  skipGap(at: number): number;
  /** Reads a name, bare or in quotes or brackets; `name` is empty when none stands there. */
  readName(at: number): { name: string; end: number };
}

export function createSqlCursor(sql: string): SqlCursor {
  let gapEnds: Uint32Array | undefined;
  return {
    skipGap(at) {
      gapEnds ??= findGapEnds(sql);
      return gapEnds[at] ?? at;
    },
    readName(at) {
      const start = skipOneOf(sql, at, "`\"'[");
      WORD.lastIndex = start;
      const name = WORD.exec(sql)?.[0] ?? "";
      return { name, end: skipClosingQuote(sql, start + name.length) };
    },
  };
}

export function skipClosingQuote(sql: string, at: number): number {
  return skipOneOf(sql, at, "`\"']");
}

function skipOneOf(sql: string, at: number, characters: string): number {
  return at < sql.length && characters.includes(sql.charAt(at)) ? at + 1 : at;
}

/**
 * For every position, where the blanks and comments that begin there end. One pass from the back keeps
 * the whole check linear; a regular expression would backtrack exponentially over a run of comments.
 */
function findGapEnds(sql: string): Uint32Array {
  const ends = new Uint32Array(sql.length + 1).fill(sql.length);
  let lineEnd = sql.length;
  let commentEnd = -1;
  for (let at = sql.length - 1; at >= 0; at--) {
    if (sql[at] === "\n") lineEnd = at;
    if (sql.startsWith("*/", at + 2)) commentEnd = at + 4;

    let next = at;
    if (BLANK.test(sql.charAt(at))) next = at + 1;
    else if (sql.startsWith("--", at)) next = lineEnd;
    else if (sql.startsWith("/*", at) && commentEnd !== -1) next = commentEnd;
    ends[at] = next === at ? at : (ends[next] ?? next);
  }
  return ends;
}

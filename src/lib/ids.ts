const RANDOM_LENGTH = 6;

/** An id made on the device: `prefix_<time in base 36>_<6 random base-36 characters>`. */
export function createLocalId(prefix: string): string {
  return `${prefix}_${Date.now().toString(36)}_${randomBase36(RANDOM_LENGTH)}`;
}

export function randomBase36(length: number): string {
  const values = crypto.getRandomValues(new Uint32Array(length));
  return Array.from(values, (value) => (value % 36).toString(36)).join("");
}

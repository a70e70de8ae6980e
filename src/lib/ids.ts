const RANDOM_LENGTH = 6;

/** An id made on the device: `prefix_<time in base 36>_<6 random base-36 characters>`. */
export function createId(prefix: string): string {
  const random = Array.from(crypto.getRandomValues(new Uint32Array(RANDOM_LENGTH)), (value) =>
    (value % 36).toString(36),
  );
  return `${prefix}_${Date.now().toString(36)}_${random.join("")}`;
}

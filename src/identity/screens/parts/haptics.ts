/** Vibrates where the device can; a pattern alternates pulses and pauses, in milliseconds. */
export function vibrate(pattern: number | number[]): void {
  navigator.vibrate?.(pattern);
}

export function hapticTap(): void {
  vibrate(10);
}

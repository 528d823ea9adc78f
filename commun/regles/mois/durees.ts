/**
 * Durations in milliseconds; a day here is exactly 24 hours.
 */
export const HEURE_MS = 3_600_000;
export const JOUR_MS = 24 * HEURE_MS;

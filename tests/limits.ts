/**
 * The one place that says how long tests may take, in milliseconds. Only what hangs should come to its limit: on a busy
 * laptop everything takes many times as long.
 */

export const TEST_LIMIT = 300_000;

/** For one thing that a test waits for. */
export const WAIT_LIMIT = 60_000;

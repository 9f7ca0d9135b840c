/** Whether the program runs under test, and whether its window then stays off the screen. */

export const IS_TEST = process.env.ZAVEREL_TEST === '1';
export const PARKED = IS_TEST && process.env.ZAVEREL_TEST_SHOW !== '1';

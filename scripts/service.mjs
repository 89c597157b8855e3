/**
 * How Node.js runs the service process. It idles all day beside other programs, so what it keeps free for
 * short-lived data stays small: after hours of refreshing a board that is a quarter less memory. It starts with
 * that size, because growing to it would cost every start a tenth of its time.
 */
export const memoryFlags = ['--max-semi-space-size=4', '--min-semi-space-size=4'];
/** With `NODE_OPTIONS=--enable-source-maps` its stack traces name the sources; reading the maps slows the start. */
export const serviceWords = [...memoryFlags, 'build/service/main.js'];

/**
 * How Node.js runs the service process. It idles all day beside other programs, so what it keeps free for
 * short-lived data stays small: after hours of refreshing a board that is a quarter less memory.
 */
export const memoryFlag = '--max-semi-space-size=4';
export const serviceWords = ['--enable-source-maps', memoryFlag, 'build/service/main.js'];

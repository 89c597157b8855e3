/**
 * For the console's environment: it finds itself in a network where phones could be. Machines that run tests
 * often have none, and without one there is no pairing.
 */
const interfaces = { en0: [{ address: '192.168.3.14', family: 'IPv4', internal: false }] };
const preload = `
  import os from 'node:os';
  import { syncBuiltinESMExports } from 'node:module';
  os.networkInterfaces = () => (${JSON.stringify(interfaces)});
  syncBuiltinESMExports();
`;
export const inNetwork = { NODE_OPTIONS: `--import=data:text/javascript,${encodeURIComponent(preload)}` };

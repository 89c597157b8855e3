import { BlockList } from 'node:net';
import type { networkInterfaces } from 'node:os';

const privateNetworks = new BlockList();
privateNetworks.addSubnet('10.0.0.0', 8);
privateNetworks.addSubnet('172.16.0.0', 12);
privateNetworks.addSubnet('192.168.0.0', 16);
privateNetworks.addSubnet('169.254.0.0', 16);

/** Wi-Fi is where phones are; a tunnel leads elsewhere. */
const PRIORITIES: readonly [RegExp, number][] = [
  [/^en0$|wi-?fi/, 0],
  [/^en1$|wlan|ethernet/, 1],
  [/^(utun|tun|tap|ppp|wg)/, 10],
];
const interfacePriority = (name: string) => PRIORITIES.find(([names]) => names.test(name.toLowerCase()))?.[1] ?? 5;

/** The address at which phones in the same network find this computer. */
export function selectPairingAddress(interfaces: ReturnType<typeof networkInterfaces>): string | undefined {
  return Object.entries(interfaces)
    .flatMap(([name, addresses = []]) => addresses.map((entry) => ({ ...entry, priority: interfacePriority(name) })))
    .filter(({ internal, family, address }) => !internal && family === 'IPv4' && privateNetworks.check(address))
    .toSorted((a, b) => a.priority - b.priority)[0]?.address;
}

/**
 * A console keeps its login in the system's keychain, which needs a desktop session. Machines without one
 * (containers, continuous integration) have the kernel's key ring instead; the console uses it only when told to.
 */
export function withKeychain(environment) {
  const hasOne = process.platform !== 'linux' || environment.DBUS_SESSION_BUS_ADDRESS || environment.QUILLMARK_KEYCHAIN;
  return hasOne ? environment : { ...environment, QUILLMARK_KEYCHAIN: 'kernel' };
}

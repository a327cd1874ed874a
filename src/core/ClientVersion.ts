/**
 * Holds two fixed version strings as static constants, readable without an instance.
 */
export class ClientVersion {
  static readonly buildVersion = '1.0.0';
  static readonly buildVersionClient = '1';
}

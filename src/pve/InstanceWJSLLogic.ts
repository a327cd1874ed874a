/**
 * Provides one shared instance, created on first access; its login and clearing hooks do nothing.
 */
export class InstanceWJSLLogic {
  private static _inst: InstanceWJSLLogic | null = null;

  static get inst(): InstanceWJSLLogic {
    return (InstanceWJSLLogic._inst ??= new InstanceWJSLLogic());
  }

  receiveLogin(): void {}

  clearData(): void {}
}

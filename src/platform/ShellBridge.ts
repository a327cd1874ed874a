import { hostPage } from '../core/hostPage';

interface ShellClass {
  call(operation: string, ...values: unknown[]): unknown;
}

/** An object of the native app around the client. Its answers come at once. */
export class ShellBridge {
  private constructor(
    private readonly target: ShellClass,
    private readonly ios: boolean,
  ) {}

  /** Nothing outside the app, or when the app lacks the class. */
  static create(className: string, ios: boolean): ShellBridge | null {
    const target = hostPage.PlatformClass?.createClass?.(className) as ShellClass | undefined;
    return target ? new ShellBridge(target, ios) : null;
  }

  /** On iOS an operation with one value is named with a colon behind it. */
  call(operation: string, ...values: unknown[]): unknown {
    return this.target.call(this.ios && values.length === 1 ? `${operation}:` : operation, ...values);
  }

  /** For operations that keep their name everywhere. */
  callPlain(operation: string, ...values: unknown[]): unknown {
    return this.target.call(operation, ...values);
  }
}

import { hostPage } from '../core/hostPage';

interface ShellClass {
  call(operation: string, ...values: unknown[]): unknown;
}

/** Calls functions of an object in the native app. Each call returns its result at once. */
export class ShellBridge {
  private constructor(
    private readonly target: ShellClass,
    private readonly ios: boolean,
  ) {}

  /** Returns null outside an app, or if the app lacks the class. */
  static create(className: string, ios: boolean): ShellBridge | null {
    const target = hostPage.PlatformClass?.createClass?.(className) as ShellClass | undefined;
    return target ? new ShellBridge(target, ios) : null;
  }

  /** Calls an operation of the native app. On iOS, the name of an operation with one value must end in a colon. */
  call(operation: string, ...values: unknown[]): unknown {
    return this.target.call(this.ios && values.length === 1 ? `${operation}:` : operation, ...values);
  }

  /** Calls an operation whose name is the same on all systems. */
  callPlain(operation: string, ...values: unknown[]): unknown {
    return this.target.call(operation, ...values);
  }
}

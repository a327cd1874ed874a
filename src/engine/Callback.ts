export type Fn = (...args: any[]) => any;

/**
 * Arguments for the first parameters of a method. The code that runs the callback adds the remaining arguments, such as
 * the event of a press.
 */
export type BoundArgs<Method extends Fn> = Partial<Parameters<Method>> | [];

/** A method with its owner and bound arguments, to be called later. Runs only once, unless `once` is false. */
export class Callback {
  private constructor(
    public owner: object | null,
    private method: Fn | null,
    private args: unknown[],
    private once: boolean,
  ) {}

  static of<Method extends Fn>(
    owner: object | null,
    method: Method,
    args: BoundArgs<Method> = [],
    once = true,
  ): Callback {
    return new Callback(owner, method, args, once);
  }

  /** False after `recover`, or after the call if the callback runs only once. */
  get pending(): boolean {
    return this.method !== null;
  }

  run(): unknown {
    return this.runWith();
  }

  runWith(...more: unknown[]): unknown {
    const { owner, method, args } = this;
    if (!method) return undefined;
    if (this.once) this.recover();
    return method.apply(owner, more.length ? [...args, ...more] : args);
  }

  recover(): void {
    this.owner = null;
    this.method = null;
    this.args = [];
  }
}

export type Fn = (...args: any[]) => any;

/** Arguments for the first parameters of a method. Whoever calls the method adds the others, such as the event of a press. */
export type BoundArgs<Method extends Fn> = Partial<Parameters<Method>> | [];

/** An owner's method with bound arguments, to be run later: once, unless it is made to repeat. */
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

  /** False once it has run (unless it repeats) or was given back. */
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

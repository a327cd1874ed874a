/*
 * Keeps monster hunters by slot in one shared instance. A slot that was never filled reads as
 * undefined, so callers must check it.
 */
import type { Messages } from '../proto/gen/messages';

export class InstanceGWLRLogic {
  private static _inst: InstanceGWLRLogic | null = null;

  static get inst(): InstanceGWLRLogic {
    // Creates the instance on first access; later reads return the same one.
    return (InstanceGWLRLogic._inst ??= new InstanceGWLRLogic());
  }

  /** By slot, 0 to 3. */
  monsterHunter: Record<number, Messages['ProtoPlayerMonsterHunter.MonsterHunter'] | undefined> = {};

  receiveLogin(): void {}

  clearData(): void {}

  monsterHunterReq(): void {}
}

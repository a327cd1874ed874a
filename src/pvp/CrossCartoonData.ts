/*
 * Keeps one flag per id in local storage, so that an introduction is offered until it has been
 * marked as seen. `IsShowCrossCartoon` only reads the flag; the caller has to run
 * `ShowCrossCartoon` itself, or the same introduction is offered again.
 */
import { GameLocalStorage } from '../core/GameLocalStorage';
import { FunctionManage } from '../core/FunctionManage';
import { TemplateReader } from '../core/TemplateReader';

const keyOf = (id: number) => `CrossCartoon:${id}`;

/** Remembers which introductions to a season (contest of four servers) the player has seen. */
export class CrossCartoonData {
  private static _inst: CrossCartoonData | null = null;

  static get inst(): CrossCartoonData {
    return (CrossCartoonData._inst ??= new CrossCartoonData());
  }

  receiveLogin(): void {}

  clearData(): void {}

  IsShowCrossCartoon(id: number): boolean {
    const row = TemplateReader.getTemplateById(TemplateReader.CROSS_CARTOON, id);
    // An id without a row gives false, and a row without `funid` needs no unlocked function.
    return (
      !!row && (!row.funid || FunctionManage.inst.IsOpen(row.funid)) && GameLocalStorage.getItem(keyOf(id)) !== '1'
    );
  }

  ShowCrossCartoon(id: number): void {
    GameLocalStorage.setItem(keyOf(id), '1');
  }
}

import { GameLocalStorage } from '../../core/GameLocalStorage';
import { FunctionManage } from '../../core/FunctionManage';
import { TemplateReader } from '../../core/TemplateReader';

/** Key in the browser's storage. */
const keyOf = (id: number) => `CrossCartoon:${id}`;
const SEEN = '1';

/** Remembers which introductions to a season (contest of four servers) the player has seen. */
export class CrossCartoonData {
  private static _inst: CrossCartoonData | null = null;

  static get inst(): CrossCartoonData {
    return (CrossCartoonData._inst ??= new CrossCartoonData());
  }

  receiveLogin(): void {}

  clearData(): void {}

  /** Whether the player has unlocked an introduction and not seen it yet. */
  IsShowCrossCartoon(id: number): boolean {
    const row = TemplateReader.getTemplateById(TemplateReader.CROSS_CARTOON, id);
    if (!row) return false;
    const isUnlocked = !row.funid || FunctionManage.inst.IsOpen(row.funid);
    return isUnlocked && GameLocalStorage.getItem(keyOf(id)) !== SEEN;
  }

  /** Notes that the player has seen an introduction. */
  ShowCrossCartoon(id: number): void {
    GameLocalStorage.setItem(keyOf(id), SEEN);
  }
}

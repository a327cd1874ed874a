import { report } from '../engine/report';
import { FunctionManageIdx } from './FunctionManageIdx';
import { GameConfig } from './GameConfig';
import { GameDataConfig } from './GameDataConfig';
import { ManageBasis } from './ManageBasis';
import { PanelManageIdx } from './PanelManageIdx';
import { SysGameConfig } from './SysGameConfig';
import { TemplateReader, type RowOf } from './TemplateReader';

type FunctionRow = RowOf<typeof TemplateReader.FUNCTION_LV_A>;
type Ids = number | string | readonly (number | string)[];

/**
 * Ids of game features that are closed while an app store reviews the client (`GameConfig.iosVerify`), and of one that
 * is always open then.
 */
const REVIEW_CLOSED: readonly number[] = [110100, 112000, 101500, 101700, 100900, 113000, 113100, 113300];
const REVIEW_OPEN = 100301;
/** Id that means no game feature. */
const NO_FEATURE = -1;

/**
 * Whether a game feature is open to the player, and at which player level it opens. `IsOpen` only answers. The other
 * questions can also show the player how to reach that level (`checkTask`).
 */
export class FunctionManage {
  private static _inst: FunctionManage | null = null;

  static get inst(): FunctionManage {
    return (FunctionManage._inst ??= new FunctionManage());
  }

  /** The player's level. */
  private get level(): number {
    return ManageBasis.CharData?.lv ?? 0;
  }

  /** Whether a game feature is open to the player. For several ids: whether at least one of them is open. */
  IsOpen(ids: Ids): boolean {
    if (typeof ids === 'number') {
      // Only this question has other answers while an app store reviews the client.
      if (GameConfig.iosVerify && REVIEW_CLOSED.includes(ids)) return false;
      if (GameConfig.iosVerify && ids === REVIEW_OPEN) return true;
      if (ids === FunctionManageIdx.SDK_KEFU) return SysGameConfig.SHOWSDKKEFU;
    }
    const row = this.getMixFunctionTm(ids);
    return !!row && row.lv <= this.level;
  }

  /** Like `IsOpen`. If the feature is closed, opens the window that lists where the player can gain experience. */
  IsOpenAndPrompt(ids: Ids): boolean {
    const row = this.getMixFunctionTm(ids);
    if (row && row.lv <= this.level) return true;
    this.checkTask(row?.memo ?? '');
    return false;
  }

  /**
   * Whether the player meets a condition from a table: "fun:" with the id of a game feature, or "lv:" with a player
   * level. Any other condition is always met. `prompt`: if he does not, shows how to reach the level.
   */
  IsOpenEx(condition: string | null | undefined, prompt = false): boolean {
    const [kind, value] = (condition ?? '').split(':');
    if (kind === 'lv') return this.level >= Number(value);
    if (kind !== 'fun') return true;
    if (this.IsOpen(Number(value))) return true;
    if (prompt) this.checkTask(this.getMixFunctionTm(Number(value))?.memo ?? '');
    return false;
  }

  /** Like `IsOpenAndPrompt`, for something that a player level opens. */
  IsOpenByUserLv(level: number): boolean {
    if (this.level >= level) return true;
    this.checkTask();
    return false;
  }

  /** Opens the window that lists where the player can gain experience. `memo` is a hint about the missing condition. */
  checkTask(memo = ''): void {
    const { PanelManage } = ManageBasis;
    const window = PanelManageIdx.COMMON_ITEM_ACCESSPOPUP;
    const record = PanelManage.getPanelUIParam(window);
    if (record) Object.assign(record, { itemID: GameDataConfig.RESOURCE_ID_EXP, memo });
    // If the window is open already, it stays open.
    const [closesOpenWindow, reopensOpenWindow] = [false, false];
    PanelManage.showPanel(window, record, null, closesOpenWindow, reopensOpenWindow);
  }

  // Player levels

  /** The player level that opens a game feature; 0 if it is open before. */
  getOpenLV(ids: Ids): number {
    return this.getMixFunctionTm(ids)?.lv ?? 0;
  }

  /** The same for a condition of `IsOpenEx`. */
  getOpenLVEx(condition: string): number {
    const [kind, value] = condition.split(':');
    return kind === 'fun' ? this.getOpenLV(Number(value)) : kind === 'lv' ? Number(value) : 0;
  }

  /** The level in the table, even if the player has got the feature before. */
  getOpenLVByTem(id: number): number {
    return this.getMixFunctionTm(id, true)?.lv ?? 0;
  }

  // Rows of the table with the game features

  /**
   * The table row of a game feature, with the player level that opens it (`lv`). For several ids, the row of the
   * feature that opens first. A player can have a feature before its level, for example because he owns a god beast
   * already: then `lv` is 0, unless `tableOnly` is set.
   */
  getMixFunctionTm(ids: Ids, tableOnly = false): FunctionRow | undefined {
    if (!Array.isArray(ids) && !isId(ids)) {
      report(`FunctionManage.getMixFunctionTm传参错误 functionid:${ids}`);
      return undefined;
    }
    const features = (Array.isArray(ids) ? ids : [ids]).map(Number);
    // `NO_FEATURE` never opens, also not together with other ids.
    if (features.includes(NO_FEATURE)) return undefined;
    let firstToOpen: FunctionRow | undefined;
    for (const id of features) {
      const row = this.rowOf(id, tableOnly);
      if (row && (!firstToOpen || row.lv < firstToOpen.lv)) firstToOpen = row;
    }
    return firstToOpen;
  }

  /**
   * The table row of a game feature. Unless `ignoresEarlyOpening` is true, `lv` is 0 if the feature is open to the
   * player before he reaches its level.
   */
  private rowOf(id: number, ignoresEarlyOpening: boolean): FunctionRow | undefined {
    const row = TemplateReader.getTemplateById(TemplateReader.FUNCTION_LV, id);
    if (!row) {
      report(`functionid输入错误:${id}`);
      return undefined;
    }
    if (ignoresEarlyOpening || !isOpenEarly(id)) return row;
    // Rows are shared, so a changed level needs a copy.
    return { ...row, lv: 0 };
  }
}

const isId = (id: unknown): boolean => id !== undefined && id !== null && !Number.isNaN(Number(id));

/**
 * Whether a game feature is open although the player's level is too low, because he already has talents, a camp or a
 * god beast.
 */
function isOpenEarly(id: number): boolean {
  switch (id) {
    case FunctionManageIdx.HERO_TALENT:
    case FunctionManageIdx.INSTANCE_DFDJ:
      return !!ManageBasis.classes.HeroData.isOpenTalent();
    case FunctionManageIdx.HOME_CAMP:
    case FunctionManageIdx.HOME_CAMP_LEVEL:
    case FunctionManageIdx.HOME_CAMP_UPSTAR:
    case FunctionManageIdx.HOME_CAMP_REFREMENT:
    case FunctionManageIdx.INSTANCE_HERO_CHAPTER:
      return !!ManageBasis.classes.CampData.inst.isOpenCamp();
    case FunctionManageIdx.TEMPLE_GODBEAST:
    case FunctionManageIdx.TEMPLE_GODBEAST_STAR:
    case FunctionManageIdx.INSTANCE_WJSL:
    case FunctionManageIdx.INSTANCE_WJELITE:
      // `MountIdx`: the level of the player's god beasts, 0 if he has none yet.
      return (ManageBasis.CharData?.MountIdx ?? 0) > 0;
    default:
      return false;
  }
}

/** Whether a game feature is open to the player. For several ids: whether at least one of them is open. */
export function isOpen(ids: Ids): boolean {
  return FunctionManage.inst.IsOpen(ids);
}

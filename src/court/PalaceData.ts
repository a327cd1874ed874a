import { canPay } from '../core/costs';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import type { Reply } from '../proto/Proto';
import { BaseMinisterGraceData } from './BaseMinisterGraceData';
import { BaseMinisterPowerClass } from './BaseMinisterPowerClass';
import { isKing } from './kingsLegion';
import type { MinisterLogic } from './MinisterLogic';
import { PalaceTreasures } from './PalaceTreasures';

/**
 * Whether the powers of the posts at court are active. The UI controller "c_open" shows the layout with this number.
 */
export enum PowersState {
  ACTIVE,
  INACTIVE,
  /** The powers are inactive, but the player is the king and can activate them. */
  CAN_ACTIVATE,
}

/**
 * State of the palace, as last received from the server:
 * - the court's log, and who has paid his respects to the king today;
 * - the powers of the posts at court, which strengthen all players once the king has activated them;
 * - the favours that the king has granted to his officers (`GraceData`);
 * - the treasures on the field map, which the base class keeps.
 *
 * `PalaceLogic` and `MinisterLogic` send the requests and store the replies here.
 */
export class PalaceData extends PalaceTreasures {
  private static _inst: PalaceData | null = null;

  static get inst(): PalaceData {
    return (PalaceData._inst ??= new PalaceData());
  }

  /** Whether the player has paid his respects to the king today. */
  IsFlag = true;
  /** Names of the players who have paid their respects today, the latest first. */
  FlagDesc: string[] = [];
  /** How often players have paid their respects to the king, as the server counts it. */
  Times = 0;
  /** Entries of the court's log, as "text:time:values…", the latest first. */
  jobDesc: string[] = [];
  MinisterPowerInfo: BaseMinisterPowerClass | null = null;
  GraceData = new BaseMinisterGraceData();
  /** `MinisterLogic.inst`; null until the login. */
  MinisterLogic: MinisterLogic | null = null;

  receiveLogin(): void {}

  /** Forgets everything when the player logs out. */
  override clearData(): void {
    super.clearData();
    // Shows no reminder to pay respects to the king until the server has said whether the player has done so today.
    this.IsFlag = true;
    this.FlagDesc = [];
    this.jobDesc = [];
    this.Times = 0;
    this.MinisterPowerInfo = null;
    this.GraceData = new BaseMinisterGraceData();
  }

  /**
   * Stores the court's log, and whether the player (`IsFlag`) and others (`FlagDesc`) have paid their respects to the king
   * today. A reply with a `respType` above 0 only adds new entries to the log.
   */
  setPalaceInfo(reply: Reply<'ProtoMinister_MinisterGetWorshipReq'>): void {
    const logEntries = [...reply.jobDesc].reverse();
    const hasOnlyNewEntries = reply.respType > 0;
    if (hasOnlyNewEntries) {
      this.jobDesc.unshift(...logEntries);
      return;
    }
    this.IsFlag = reply.flag;
    this.FlagDesc = [...reply.desc].reverse();
    this.Times = reply.times;
    this.jobDesc = logEntries;
  }

  IsShowIdleRed(): boolean {
    return isKing() && !!this.MinisterLogic?.getIsIdleMinister();
  }

  // Powers of the posts

  setBaseMinisterPowerInfo(reply: Reply<'ProtoMinister_MinisterPowerUpgradeReq'>): void {
    (this.MinisterPowerInfo ??= new BaseMinisterPowerClass()).setInfo(reply);
  }

  setBaseMinisterPowerAct({ isActivate }: Reply<'ProtoMinister_MinisterPowerActivateReq'>): void {
    (this.MinisterPowerInfo ??= new BaseMinisterPowerClass()).isActivate = isActivate;
  }

  checkMinisterPowerIsOpen(): PowersState {
    if (this.MinisterPowerInfo?.isActivate === 1) return PowersState.ACTIVE;
    return isKing() ? PowersState.CAN_ACTIVATE : PowersState.INACTIVE;
  }

  checkMinisterPowerBtn(): boolean {
    return (
      this.checkMinisterPowerIsOpen() === PowersState.CAN_ACTIVATE &&
      FunctionManage.inst.IsOpen(FunctionManageIdx.PALACE_MINISTER_INFORATION)
    );
  }

  /** Whether the player can raise one of the powers, or as the king activate them. */
  getMinisterPowerRed(): boolean {
    const state = this.checkMinisterPowerIsOpen();
    if (state === PowersState.CAN_ACTIVATE) return true;
    if (state === PowersState.INACTIVE) return false;
    return TemplateReader.getTemplateArray(TemplateReader.MINISTER).some(({ id }) =>
      this.getBaseMinisterPowerRedById(id),
    );
  }

  /** Whether the player can pay for his next level in the power of a post at court. */
  getBaseMinisterPowerRedById(post: number): boolean {
    if (this.checkMinisterPowerIsOpen() !== PowersState.ACTIVE) return false;
    const cost = this.MinisterPowerInfo?.arySortMyPower.find(({ id }) => id === post)?.cost;
    return canPay(cost);
  }
}

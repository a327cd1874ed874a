import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { prompt } from '../../core/prompt';
import type { Callback } from '../../engine/Callback';
import type { PointerInfo } from '../../engine/Input';
import { stage } from '../../engine/Stage';
import { hitsAny, cancelOutsideClick } from '../../engine/ui/onlyCloses';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { Proto } from '../../proto/Proto';
import { ComponentBasis } from '../framework/ComponentBasis';

const SECONDS_BETWEEN_SHARES_SETTING = 801026;
const NO_LEGION_TEXT = 800222;
const WAIT_TO_SHARE_TEXT = 800223;

/** Sends the message to a channel. */
type Target = Callback | (() => void);

/**
 * Turns a share button into a small list of chat channels. After sharing, the player must wait before he can share
 * again.
 */
export class ComSelectItem extends ComponentBasis {
  /** Seconds between two messages of the player in the same channel. */
  private readonly TimeLimit = numberSetting(SECONDS_BETWEEN_SHARES_SETTING);
  private readonly button: UiOf<'Common/btn_share'>;
  /**
   * Server time of the player's last message: `publicTime` for the channels of the world and the field map,
   * `legionTime` for the legion's channel.
   */
  private publicTime = 0;
  private legionTime = 0;

  static setSelectItem(
    button: UiComponent,
    world: Target,
    legion: Target,
    fieldMap: Target | null = null,
  ): ComSelectItem {
    return new ComSelectItem(button, world, legion, fieldMap);
  }

  private constructor(
    button: UiComponent,
    private readonly world: Target,
    private readonly legion: Target,
    private readonly fieldMap: Target | null,
  ) {
    super();
    this.button = button as UiOf<'Common/btn_share'>;
    button.onSwitch(this, this.toggle);
    button.findChild('btn_world')?.onClick(this, this.shareWorld);
    button.findChild('btn_faction')?.onClick(this, this.shareLegion);
    button.findChild('btn_resource')?.onClick(this, this.shareFieldMap);
    button.findChild('lod_bg')?.onClick(this, (info: PointerInfo) => info.stop());
  }

  /** 1 while the list is open, otherwise 0. */
  get getShowType(): number {
    return this.button.getController('c_Show')?.selectedIndex ?? 0;
  }

  override onDisplay(record: null = null): boolean {
    const legion = this.button.getChild('btn_faction');
    if (legion) legion.grayed = !this.hasLegion;
    return super.onDisplay(record);
  }

  override onHide(): void {
    super.onHide();
    this.show(false);
  }

  private get hasLegion(): boolean {
    return !!ManageBasis.classes.LegionData.inst.legionID;
  }

  private toggle(): void {
    this.show(!this.getShowType);
  }

  /** Opens or closes the list of channels. While it is open, a tap beside it closes it. */
  private show(open: boolean): void {
    stage.off('down', this, this.closeBeside);
    this.button.setPage('c_type', ManageBasis.CrossServerLogic?.isCrossService());
    this.button.setPage('c_resource', !!this.fieldMap);
    this.button.setPage('c_Show', open);
    if (open) stage.on('down', this, this.closeBeside);
  }

  /** Closes the list after a tap beside it. The tap has no other effect. */
  private closeBeside(info: PointerInfo): void {
    if (hitsAny(info, this.button.node)) return;
    cancelOutsideClick(info);
    this.show(false);
  }

  private shareWorld(): void {
    if (this.mayShare(this.publicTime)) {
      this.publicTime = this.now;
      this.share(this.world);
    }
  }

  private shareFieldMap(): void {
    if (this.fieldMap && this.mayShare(this.publicTime)) {
      this.publicTime = this.now;
      this.share(this.fieldMap);
    }
  }

  private shareLegion(): void {
    if (!this.hasLegion) {
      prompt(NO_LEGION_TEXT);
    } else if (this.mayShare(this.legionTime)) {
      this.legionTime = this.now;
      this.share(this.legion);
    }
  }

  /** Runs the caller's function that sends the message. */
  private share(send: Target): void {
    GameEventManager.on(GameEventType.REQUEST_FAILED, this, this.onRequestFailed);
    if (typeof send === 'function') send();
    else send.run();
  }

  /** The message was not sent, so the player may share again at once. */
  private onRequestFailed(code: number): void {
    if (code === Proto.API.ProtoChat_ChatReq) this.publicTime = this.legionTime = 0;
  }

  private get now(): number {
    return ManageBasis.CharData.time;
  }

  /** Whether the player has waited long enough since the time `lastShare`. If not, a message tells him how long. */
  private mayShare(lastShare: number): boolean {
    const secondsPassed = this.now - lastShare;
    if (secondsPassed > this.TimeLimit) return true;
    prompt(WAIT_TO_SHARE_TEXT, Math.ceil(this.TimeLimit - secondsPassed));
    return false;
  }
}

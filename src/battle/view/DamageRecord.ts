import { ComFunConfig } from '../../core/ComFunConfig';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { CampaginLogic } from '../CampaginLogic';
import type { BattleData } from '../sim/BattleData';
import { PlayType } from '../sim/states';

const FRAMES_TO_COUNT_UP = 60;

/**
 * The damage of connect skills (reactions to a buff on an enemy) in the window after a victory. If it is a new record,
 * a counter rises to it.
 */
export class DamageRecord {
  /** Whether the counter is rising. */
  assistPlay = false;
  private damage = 0;
  /** What the counter shows, and by how much it rises in each frame. */
  private assistNow = 0;
  private assistAdd = 0;

  constructor(private readonly view: UiOf<'Battle/CampaignOver'>) {}

  /** If connect skills have done more damage than in all earlier battles, counts up to the new record. */
  showAssist(battle: BattleData): void {
    const { view } = this;
    const { fallskillhurt: damage } = battle;
    const isOwnFight = battle.playType === PlayType.FIGHT && battle.atkBaseNow.playerUid === String(CharData.playerUid);
    const isNewRecord = isOwnFight && damage > CampaginLogic.maxAssist;
    view.setPage('c_involved', isNewRecord);
    this.assistPlay = isNewRecord;
    if (!isNewRecord) return;
    CampaginLogic.maxAssist = damage;
    this.damage = damage;
    this.assistNow = 0;
    this.assistAdd = Math.ceil(damage / FRAMES_TO_COUNT_UP);
    view.getChild('text_desc').text = '0';
    view.getChild('img_new').visible = false;
    timer.frameLoop(1, this, this.countAssist);
  }

  private countAssist(): void {
    this.assistNow += this.assistAdd;
    if (this.assistNow >= this.damage) this.assistCounted();
    else this.view.getChild('text_desc').text = ComFunConfig.frameValue2(this.assistNow);
  }

  /** Shows the whole damage. Called by a tap, too, which ends the animation. */
  assistCounted(): void {
    if (!this.assistPlay) return;
    this.assistPlay = false;
    timer.clear(this, this.countAssist);
    this.view.getChild('text_desc').text = ComFunConfig.frameValue2(this.damage);
    this.view.getChild('img_new').visible = true;
    this.view.getTransition('ani_new').play();
  }

  /** Called when the window opens or closes. */
  stop(): void {
    timer.clear(this, this.countAssist);
  }
}

import { BattleConfig } from '../../battle/sim/BattleConfig';
import { safeText } from '../../core/safeText';
import { UiPackage } from '../../engine/ui/UiPackage';
import { CharData } from '../../player/CharData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { ComponentBasis } from '../../ui/framework/ComponentBasis';
import { GameAniBase } from '../../ui/framework/GameAniBase';
import type { WorldBossBattleTeam } from '../WorldBossData';

const PLATE_HEIGHT = 118;

/** Hero of a player who attacks the boss. The object is reused for other players. */
export class WorldBossHero extends ComponentBasis {
  PosIdx = 0;
  /** Number of blows of this attack that have been shown. */
  atkNum = 0;
  private readonly figure = new GameAniBase();
  private readonly plate = UiPackage.createComponent('AcEvent/com_soldiersUI')!;
  private hero = 0;
  private shownAnimation = '';

  constructor() {
    super();
    this.touchable = false;
    const shadow = UiPackage.create('Common', 'shadow')!;
    shadow.setPivot(0.5, 0.5, true);
    this.addChild(shadow);
    this.node.addChild(this.figure);
    this.plate.setPivot(0.5, 0.5, true);
    this.plate.setXY(0, -PLATE_HEIGHT);
    this.addChild(this.plate);
  }

  /**
   * Shows name and title of the attacking player above his hero, and the player's own portrait above his own hero.
   * `headFrame` is "portrait:frame".
   */
  setData({ heroId, name, playerUid, headFrame }: WorldBossBattleTeam): void {
    const isOwn = playerUid === CharData.playerUid;
    this.hero = heroId;
    this.plate.setPage('c_state', isOwn);
    if (isOwn) PlayerHeadFrameLogic.updateHead(this.plate.getChild('com_head'));
    // A setting hides the portrait frames of other players.
    const frame = isOwn || CharData.HideHeadFrame !== '1' ? Number(headFrame.split(':')[1]) : 0;
    PlayerHeadFrameLogic.updateFrameUI(this.plate.getChild('com_frame'), frame);
    this.plate.getChild('text_name').text = safeText(name);
  }

  /** Plays an animation in a loop; a dying hero falls only once. Called in every frame, mostly with the same values. */
  show(behavior: number, direction: number): void {
    const animation = `${this.hero},${behavior},${direction}`;
    if (animation === this.shownAnimation) return;
    this.shownAnimation = animation;
    const isRepeated = behavior !== BattleConfig.UNIT_BEHAVIOR_DEAD;
    this.figure.setData(this.hero, direction, behavior);
    this.figure.playAni(behavior, direction, null, false, isRepeated);
  }
}

import { BattleConfig } from '../../battle/sim/BattleConfig';
import { ComFunConfig } from '../../core/ComFunConfig';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { UiPackage } from '../../engine/ui/UiPackage';
import { CharData } from '../../player/CharData';
import { GameAniBase } from '../../ui/framework/GameAniBase';
import { directionOf } from '../marches/Figure';
import { showDrops } from './drops';
import { type Rect, TILE_HEIGHT, TILE_WIDTH } from '../grid';
import { RMap_ObjBasis } from '../RMap_ObjBasis';
import { ResTeamUIType } from '../RMap_ResTeamUILayer';
import { ResouMapData } from '../ResouMapData';
import { HunterTarget } from './elementTypes';
import type { Label } from './elementLabels';

const RESERVED_TEXT = 907019;
const MONSTER_SCALE = 1.65;

/** Picture of a monster: a beast or a band of robbers. */
export class RMap_MonsterObj extends RMap_ObjBasis {
  protected readonly kind = ResTeamUIType.Monster;
  private readonly view = UiPackage.createComponent('Resource/MonsterObj')!;
  private readonly m_MobsterAni = new GameAniBase();
  /** Status and leader of the monster that is drawn. */
  private _data = '';

  constructor() {
    super();
    this.view.setPivot(0.5, 0.5, true);
    this.addChild(this.view);
    this.m_MobsterAni.IsDirNeglect = false;
    this.node.addChild(this.m_MobsterAni);
  }

  override get rect(): Rect {
    return { x: this.x - TILE_WIDTH / 4, y: this.y - TILE_HEIGHT / 2, width: TILE_WIDTH / 2, height: TILE_HEIGHT };
  }

  /** Draws the leader of the monster in the size that the table gives. */
  protected fill(): void {
    const { status, monsterLeader, ResTM } = this.resState;
    const look = `${status}_${monsterLeader}`;
    const hasChanged = look !== this._data;
    if (hasChanged) {
      this._data = look;
      this.m_MobsterAni.setData(
        monsterLeader,
        BattleConfig.DIR_BOTTOM,
        BattleConfig.UNIT_BEHAVIOR_STAND,
        BattleConfig.UINIT_PIVOTX,
        BattleConfig.UINIT_PIVOTY,
        BattleConfig.UNIT_PLAY_FRAME_TIME,
        ResConfig.ANI_ENEMY,
      );
    }
    // `zoom` is in percent.
    const size = (ResTM?.zoom || 100) / 100;
    this.m_MobsterAni.scale.set(size * MONSTER_SCALE);
    this.view.getChild('img_shado').setScale(size, size);
    this.posUpData(CharData.time);
  }

  setShowSelected(selected: boolean): void {
    this.view.setPage('c_Selected', selected);
  }

  AinRotation(angle: number): void {
    this.m_MobsterAni.dir = directionOf(angle);
  }

  /** Shows what depends on the time: for whom the monster is reserved, and whether a march fights it. */
  posUpData(now: number): void {
    const { resState: monster, label } = this;
    if (!label) return;
    this.showReservation(label, now);
    // The attacking march is on the same cell: only the march is drawn during the fight.
    const isFighting = monster.IsAtk;
    for (const part of Object.values(label)) part.visible = !isFighting;
    this.m_MobsterAni.visible = this.view.getChild('img_shado').visible = !isFighting;
    showDrops(label, monster);
  }

  /**
   * A monster that a player has tracked down is reserved for him and his legion at first. They see the remaining time,
   * all others see a shield.
   */
  private showReservation({ up }: Label, now: number): void {
    const { resState: monster } = this;
    const reservedSeconds = ResouMapData.Protection_Time - (now - monster.wildMonsterRefreshTime);
    const isReserved = monster.monsterHunterType === HunterTarget.MONSTER && reservedSeconds > 0;
    const isForUs = monster.playerUid === CharData.playerUid || ResouMapData.IsSameLegion(monster.factionUid);
    const showsShield = isReserved && !isForUs;
    const showsTime = isReserved && isForUs;
    this.view.setPage('c_protection', showsShield);
    up.getChild('text_time').text = showsTime
      ? TemplateReader.getLanguageById2(RESERVED_TEXT, ComFunConfig.frameTimeFM(reservedSeconds))
      : '';
  }

  override dispose(): void {
    this.m_MobsterAni.destroy();
    super.dispose();
  }
}

import { timer } from '../../engine/Timers';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleMountData } from '../sim/BattleMountData';
import type { BattleProcessControler } from '../sim/BattleProcessControler';
import { BattleSkillConfig } from '../sim/BattleSkillConfig';
import type { BattleSkillData } from '../sim/BattleSkillData';
import type { BattleUnitData } from '../sim/BattleUnitData';
import type { SkillPlayData } from '../sim/SkillPlayData';
import type { SkillProcData } from '../sim/SkillProcData';
import type { BattleAniBase } from './BattleAniBase';
import { BattleEffectPlay } from './BattleEffectPlay';
import { BattleSkillFall } from './BattleSkillFall';
import { BattleSkillName } from './BattleSkillName';
import { BattleTextPlay } from './BattleTextPlay';
import { BattleViewConfig } from './BattleViewConfig';
import { playCry } from './battleSounds';
import { MountSkillPlay } from './MountSkillPlay';
import { isOnLeft } from './sides';
import { SkillPlayAction } from './SkillPlayAction';
import { SkillPlayEffAction } from './SkillPlayEffAction';
import { TeamSkillPlay } from './TeamSkillPlay';
import type { EffectLayers } from './FigureWithBuffs';
import { UnitEvents } from './UnitEvents';

const { UNIT_TYPE_HERO, UNIT_TYPE_MOUNT } = BattleConfig;
const ACTIONS_WITHOUT_DISPLAY = ['skillatk', 'move', 'moveround', 'posexchange'];
/** `judge` of skills that need full morale. */
const POWER = 'power';

/**
 * Shows the events that the battle reports while it runs. A skill is shown when it is cast (`playSkill`), and its hits
 * when they land (`playSkillAfter`). `UnitEvents` shows what happens to single units.
 */
export class BattleEvents extends UnitEvents {
  /** The hits that are being shown. */
  protected playActionArr: SkillPlayEffAction[] = [];
  /** Whether a skill is shown for which the battle is paused. Set by `playTeamSkill`, cleared by `TeamSkillPlay`. */
  teamPause = false;

  rush(): void {
    this.stage.rush();
  }

  rushEnd(): void {
    this.stage.rushEnd();
  }

  syncPoint(): void {
    timer.callLater(this.stage, this.stage.syncPoint);
  }

  refreshSec(_steps: number): void {
    this.ui.refresh();
    this.stage.refresh();
  }

  /** Shows that a unit prepares its power skill. The player hears the battle cries of his own heroes only. */
  playPowerSkillPre(unit: BattleUnitData, skill: BattleSkillData): void {
    const ani = this.stage.getUnitByUnic(unit.uni_c);
    if (!ani) return;
    ani.doPowerSkillPre();
    const isHero = unit.type === UNIT_TYPE_HERO;
    if (isHero && isOnLeft(unit.isAtt)) playCry(unit.defId);
    if (isHero) BattleSkillName.play(this.stage.midLayer, skill.name, ani.x, ani.nameTop, unit);
    BattleEffectPlay.playEffect(BattleConfig.EFF_P_SKILL_PRE, this.stage.effPair, ani.x, ani.y, unit.height);
  }

  /** Shows that a unit casts a skill. Its hits are shown when they land, by `playSkillAfter`. */
  playSkill(unit: BattleUnitData, skill: BattleSkillData, cast: SkillProcData): void {
    const { stage } = this;
    this.showSkillName(unit, skill);
    const isMountCharge = skill.judge === POWER && unit.type === UNIT_TYPE_MOUNT;
    if (isMountCharge) {
      if (BattleViewConfig.DISPLAY_HORSE) MountSkillPlay.play(this, stage, unit as BattleMountData, cast.actionArr);
      return;
    }
    if (ACTIONS_WITHOUT_DISPLAY.includes(skill.action)) return;
    if (skill.action === BattleSkillConfig.ACTION_FLASHMOVE) {
      // The units have jumped to other positions.
      for (const hit of cast.actionArr) stage.getUnitByData(hit.target)?.syncPoint();
      return;
    }
    new SkillPlayAction().init(this, stage, this.ui, skill, unit, cast);
  }

  /** Shows the names of power skills and connect skills. Other skills are cast without a name. */
  private showSkillName(unit: BattleUnitData, skill: BattleSkillData): void {
    const { stage } = this;
    const isPowerSkill = skill.judge === POWER;
    if (isPowerSkill) {
      // The name of a hero's power skill has been shown by `playPowerSkillPre`.
      if (unit.type !== UNIT_TYPE_HERO) this.ui.banners.playSkillName(unit, skill, unit.isAtt);
      return;
    }
    const isConnectSkill = skill.when === BattleSkillConfig.WHEN_FALLBUFF;
    if (!isConnectSkill) return;
    const ani = stage.getUnitByIndex(unit.index);
    if (ani) BattleSkillFall.play(stage.mountSkLayer, unit.country, skill.name, unit.isAtt, ani.x, ani.nameTop);
  }

  /** Shows one hit of a skill: a summoned unit, a jump, or what the hit does to its target. */
  playSkillAfter(unit: BattleUnitData, skill: BattleSkillData, hit: SkillPlayData, layers?: EffectLayers): void {
    const { stage } = this;
    switch (hit.action) {
      case BattleSkillConfig.ACTION_CALLHERO:
        this.showSummonedUnit(hit.summon ?? hit.ext?.summonIndex, skill);
        break;
      case BattleSkillConfig.ACTION_FLASHMOVE:
        // The unit has jumped to another place. Its figure jumps too, instead of running there.
        stage.getUnitByUnic(unit.uni_c)?.syncPoint();
        break;
      default:
        this.playActionArr.push(new SkillPlayEffAction().init(this, stage, this.ui, skill, unit, hit, layers));
    }
  }

  private showSummonedUnit(unit: BattleUnitData | undefined, skill: BattleSkillData): void {
    if (!unit) return;
    const { stage } = this;
    const ani = stage.addUnit(unit, false);
    BattleEffectPlay.playEffect(skill.eff, stage.effPair, ani.x, ani.y, unit.height, true, ani.dir ?? 0);
  }

  /**
   * Shows skills for which the battle is paused. `kind` is "weapon", "king", or for connect skills the buff to which
   * they react. `damage` is the sum for all targets.
   */
  playTeamSkill(
    process: BattleProcessControler,
    units: BattleUnitData[] | undefined,
    casts: SkillProcData[],
    damage: number,
    kind: string,
  ): void {
    this.teamPause = true;
    // Removes the numbers of earlier hits that are still waiting to be shown.
    BattleTextPlay.deleteAll();
    const onEnd = null;
    TeamSkillPlay.play(process, this, units, casts, onEnd, damage, kind);
  }

  getAtkTarget(uniC: number): BattleAniBase | null {
    return this.stage.getUnitByData(this.data?.getAtkTarget(uniC));
  }
}

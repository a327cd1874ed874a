import { type Container, Rectangle } from 'pixi.js';
import { BattleConfig } from '../../battle/sim/BattleConfig';
import { ComFunConfig } from '../../core/ComFunConfig';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { NodeInput } from '../../engine/NodeInput';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import type { UiObject } from '../../engine/ui/UiObject';
import { UiPackage } from '../../engine/ui/UiPackage';
import { LegionData } from '../../legion/LegionData';
import { CharData } from '../../player/CharData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { TeamAni } from '../../ui/widgets/TeamAni';
import { CityData } from '../../worldmap/CityData';
import { CityWarLogic } from '../CityWarLogic';
import type { CityWarGroupData } from './CityWarGroupData';
import { fatigueOf, killsBeforeFatigue, Party } from './lineRules';

const LEGION_FLAG_TEXT = 501114;
const KILLS_LEFT_TEXT = 501144;
const FATIGUE_TEXT = 501115;
const NPC_NAME_TEXT = 601921;
const ROWS = 30;
/**
 * Pixels between the soldiers of a group. With a larger distance, soldiers would cover the names and titles of the
 * players, which are between the battle lines.
 */
const COLUMNS = 44;
const FIGURE_SCALE = 0.7;
const FRAME_MS = 66;
/** Number of frames without movement after which a group is drawn standing. */
const FRAMES_BEFORE_STANDING = 15;
const FALL_MS = 500;
const FADE_MS = 500;
const CHARGE_MS = 500;
const OWN_GROUP = 2;
const FIGURES_OF_HEROES = 1000;
const HIDES_FRAMES = '1';
const STROKE = '#0b0f15';
/**
 * Colours for the names of the garrison's groups, by the player's level divided by the city's level. The first row
 * whose `below` is greater applies.
 */
const BY_STRENGTH = [
  { below: 0.9, stroke: '#6D0707', color: '#F4533E' },
  { below: 1.1 + 1e-9, stroke: '#07406C', color: '#00CCFF' },
  { below: Infinity, stroke: '#333333', color: '#FFF7E7' },
];

/** A group that walks along a battle line, with its health bar. */
export class CityWarDisUnit extends TeamAni {
  private static readonly unused: CityWarDisUnit[] = [];

  data: CityWarGroupData | null = null;
  hp = 0;
  idle = true;
  inplaceCount = 0;
  readonly animap = new Map<string, UiObject>();
  readonly bar: UiOf<'CityWar/com_soldiersUI'> = UiPackage.createComponent('CityWar/com_soldiersUI')!;
  readonly shadown = UiPackage.createComponent('CityWar/com_bottonSelf')!;

  static createCityWar(
    group: CityWarGroupData,
    shadownLayer: UiComponent,
    aniLayer: Container,
    hpLayer: UiComponent,
  ): CityWarDisUnit {
    const unit = CityWarDisUnit.unused.pop() ?? new CityWarDisUnit();
    unit.hpLayer = hpLayer;
    shadownLayer.addChild(unit.shadown);
    hpLayer.addChild(unit.bar);
    aniLayer.addChild(unit);
    unit.visible = unit.bar.visible = true;
    unit.alpha = unit.bar.alpha = 1;
    unit.initCityWar(group);
    return unit;
  }

  private hpLayer!: UiComponent;

  initCityWar(group: CityWarGroupData): void {
    const { bar, shadown } = this;
    const isAttacker = group.party === Party.ATTACK;
    this.idle = false;
    this.data = group;
    this.hp = group.hp;
    this.inplaceCount = 0;
    group.spd = CityWarLogic.moveSpeed[group.atLine] * (isAttacker ? 1 : -1);
    this.position.set(CityWarLogic.getGridX(group.atGrid, group.atLine), CityWarLogic.lineY[group.atLine]);
    this.dir = isAttacker ? BattleConfig.DIR_RIGHT : BattleConfig.DIR_LEFT;
    this.soldiers = isAttacker ? ResConfig.ANI_ENEMY : ResConfig.ANI_ARMY;
    this.scale.set(group.resScale);
    // The tap area covers the hero and the soldiers behind him.
    NodeInput.of(this).area = new Rectangle(isAttacker ? -100 : -30, -100, 140, 140);
    const side = group.self ? OWN_GROUP : group.party;
    bar.setPage('c_state', side);
    bar.getChild('bar_hp').setPage('side', side);
    shadown.visible = false;
    shadown.setPage('c_station', Number(group.res) > FIGURES_OF_HEROES ? 2 : 0);
    this.showName(group);
    this.showOffice(group);
    const frame = bar.getChild('com_frame');
    frame.visible = group.self || CharData.HideHeadFrame !== HIDES_FRAMES;
    if (frame.visible) PlayerHeadFrameLogic.updateFrameUI(frame, group.headFrame);
    ComFunConfig.updateBlueVipObj(bar, group.nKXBlueStr, true);
    this.hpbarUpdate();
    this.refreshCityWar();
    this.posChange();
  }

  private showName({ type, name, citylevel, party }: CityWarGroupData): void {
    const text = this.bar.getChild('text_name');
    const label = type ? name : TemplateReader.getLanguageById2(NPC_NAME_TEXT, citylevel, name);
    const look = BY_STRENGTH.find(({ below }) => CharData.lv / citylevel < below)!;
    text.text = !type && party === Party.DEFENCE ? ComFunConfig.frameColor(label, look.color) : label;
    text.strokeColor = !type && party === Party.DEFENCE ? look.stroke : STROKE;
  }

  private showOffice({ cityofficerlv, playerid }: CityWarGroupData): void {
    const rank = TemplateReader.getTemplateById(TemplateReader.CITYOFFICERLEVEL, cityofficerlv);
    const post = rank && (CityData.inst.getOfficerInfo(playerid)?.name ?? TemplateReader.getLanguageById(Text.OFFICER));
    this.bar.getChild('lod_icon').url = rank ? ResConfig.getIconPrestige(rank.image) : '';
    this.bar.getChild('text_cityofficer').text = post ?? '';
  }

  /** Redraws everything that depends on the group's fatigue and on the skills of its legion. */
  refreshCityWar(): void {
    const { data: group, bar } = this;
    if (!group) return;
    const legion = group.legionId ? LegionData.getLegionSimpleInfo(group.legionId) : undefined;
    bar.getChild('text_legion').text = legion
      ? TemplateReader.getLanguageById2(LEGION_FLAG_TEXT, legion.strIconName)
      : '';
    const killsLeft = killsBeforeFatigue(group.cz) - group.kills;
    bar.getChild('text_state').text =
      killsLeft > 0
        ? TemplateReader.getLanguageById2(KILLS_LEFT_TEXT, killsLeft)
        : fatigueOf(group.cz)
          ? TemplateReader.getLanguageById2(FATIGUE_TEXT, CityWarLogic.getWeakByKills(group.kills, group.cz))
          : '';
    const { atk } = group.prop;
    const hasBonus = !!atk && (atk.percentageValue !== 0 || atk.fixedValue !== 0);
    bar.getChild('text_skill').text = hasBonus
      ? TemplateReader.getLanguageById2(Text.ATTACK_BONUS, atk.percentageValue / 100)
      : '';
    if (hasBonus) this.addEff('ani_hero_f');
    else this.deleteEff('ani_hero_f');
    bar.getChild('lod_head').url = ResConfig.getHeroHeadUrl(group.icon);
    this.refresh(
      Number(group.res),
      Number(group.armyres),
      this.dir,
      ROWS,
      COLUMNS,
      FIGURE_SCALE,
      FIGURE_SCALE,
      group.playerid > 0,
    );
    this.interval = Math.ceil(FRAME_MS / Math.max(CityWarLogic.PLAY_SPEED, 1));
  }

  frameLoop(): void {
    if (!this.idle) this.move();
  }

  move(): void {
    const { data: group } = this;
    if (!group) return;
    const goal = CityWarLogic.getGridX(group.nextGrid || group.atGrid, group.atLine);
    if (group.state === 0 && (goal - this.x) * group.spd > 0) {
      const step = group.spd * stage.lastFrameMs;
      // In a long frame the group could walk past its goal: stop at the goal.
      this.x = Math.abs(step) > Math.abs(goal - this.x) ? goal : this.x + step;
      this.behavior = BattleConfig.UNIT_BEHAVIOR_RUN;
      if (group.nextGrid) group.atGrid = group.nextGrid;
      this.inplaceCount = 0;
    } else if (group.state === 0) {
      // The group has arrived and can get its next goal.
      group.nextGrid = 0;
      if (++this.inplaceCount > FRAMES_BEFORE_STANDING) this.behavior = BattleConfig.UNIT_BEHAVIOR_STAND;
    }
    this.posChange();
  }

  posChange(): void {
    this.bar.setXY(this.x - 85, this.y - 140);
    this.shadown.setXY(this.x - 83, this.y - 120);
    for (const clip of this.animap.values()) clip.setXY(this.x - 117, this.y - 157);
  }

  hpbarUpdate(): void {
    Object.assign(this.bar.getChild('bar_hp'), { max: this.data?.maxhp ?? 0, value: this.hp });
  }

  /**
   * Runs to `x`, where it meets its opponent, and strikes. During the `ms` of the duel its bar drops to the new health.
   */
  fight(ms: number, x: number): void {
    this.hp = this.data!.hp;
    this.inplaceCount = 0;
    this.behavior = BattleConfig.UNIT_BEHAVIOR_RUN;
    Tween.to(this, { x }, CHARGE_MS, undefined, Callback.of(this, this.strike));
    Tween.to(this.bar.getChild('bar_hp'), { value: this.hp }, ms);
  }

  private strike(): void {
    this.behavior = BattleConfig.UNIT_BEHAVIOR_ATTACK;
  }

  addEff(name: string): void {
    if (this.animap.has(name)) return;
    const clip = UiPackage.create('UIAni', 'ani_hero_f');
    if (!clip) return;
    clip.setScale(0.5, 0.5);
    clip.touchable = false;
    clip.setXY(this.x - 117, this.y - 192);
    this.animap.set(name, this.hpLayer.addChild(clip));
  }

  deleteEff(name: string): void {
    this.animap.get(name)?.dispose();
    this.animap.delete(name);
  }

  /** Plays the fall, fades the group out, and then calls `handler`. */
  dodie(handler: Callback): void {
    this.playAni(BattleConfig.UNIT_BEHAVIOR_DEAD, this.dir, null, true);
    timer.once(FALL_MS, this, this.disapare, [handler]);
  }

  private disapare(handler: Callback): void {
    Tween.to(this.bar, { alpha: 0 }, FADE_MS);
    Tween.to(this, { alpha: 0 }, FADE_MS, undefined, handler);
  }

  remove(): void {
    timer.clearAll(this);
    Tween.clearAll(this);
    Tween.clearAll(this.bar);
    Tween.clearAll(this.bar.getChild('bar_hp'));
    this.clean();
    this.bar.getChild('lod_head').url = '';
    this.removeFromParent();
    this.bar.removeFromParent();
    this.shadown.removeFromParent();
    for (const name of [...this.animap.keys()]) this.deleteEff(name);
    this.data = null;
    this.idle = true;
    this.alpha = 1;
    CityWarDisUnit.unused.push(this);
  }
}

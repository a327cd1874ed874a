import type { Container } from 'pixi.js';
import { BattleConfig } from '../../battle/sim/BattleConfig';
import { BattleEffectPlay } from '../../battle/view/BattleEffectPlay';
import { BattleText } from '../../battle/view/BattleText';
import { BattleTextPlay } from '../../battle/view/BattleTextPlay';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import type { TableRows } from '../../core/TableRows';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import type { UiObject } from '../../engine/ui/UiObject';
import type { UiOf } from '../../engine/ui/UiComponent';
import { LegionData } from '../../legion/LegionData';
import type { CityCellData } from '../../worldmap/CityCellData';
import { WarType } from '../../worldmap/cityRules';
import { CityWarLogic } from '../CityWarLogic';
import type { CityWarBattleField } from './CityWarBattleField';
import { LINES, SkillEffect } from './CityWarData';

const BONUS_OF_SIDE_TEXT = 601913;
const LEADER_TEXT = 601218;
const MEMBER_TEXT = 601396;
const ENEMY_TEXT = 601943;
/**
 * Ids of the prompts about used skills of legions; the index is `skilltype` - 1. Leaders of the legion that has used the
 * skill get `OWN_NEWS`. All other players get `NEWS`, which also names the user.
 */
const OWN_NEWS: readonly TextId[] = [601897, 601896, 601895];
const NEWS: readonly TextId[] = [601903, 601902, 601901];
/**
 * Effects of skills: the remainder of `skilltype` divided by 3. The types 1 to 3 are skills of legions, the types 4 to 6
 * are skills of their members with the same effects.
 */
enum SkillKind {
  REDUCE_FATIGUE,
  ATTACK,
  RESERVES,
}
/** `skilltype` of a skill that reduces the fatigue of the whole legion. */
const LEGION_FATIGUE_SKILL = 3;
/** Last post in the table `FACTION_JOB` that belongs to the leaders of a legion. */
const LAST_LEADER_JOB = 2;
const { EFF_CHEER, EFF_RESTED, EFF_RESTED_BY_MEMBER } = BattleConfig;
const ATTACK_BONUS_ANIMATION = 'ani_hero_f';
const TEXT_GAP = -4;
const EFFECT_HEIGHT = 100;
/** A list with more used skills than this begins again after its end. */
const SHORT_LIST = 4;
/** Each list shows one used skill at a time, for this many seconds. */
const SECONDS_PER_SKILL = 3;
/** Width of the icon of a used skill with the space beside it. */
const ICON_WIDTH = 52;
/** Pixels by which the icons are higher than the notices beside them. */
const ICONS_HIGHER = 6;

type Ui = UiOf<'CityWar/CityWarScene.com_ui'>;
type Above = UiOf<'CityWar/CityWarScene.com_field.com_field_up'>;

/** Percentage by which a skill changes the attack or the fatigue. `prop` is "attribute_hundredths of a percent_number". */
const percentOf = (buff: number): number =>
  Number(TemplateReader.getTemplateById(TemplateReader.CBUFF, buff)?.prop.split('_')[1] ?? 0) / 100;

const kindOf = (buff: number): SkillKind =>
  (TemplateReader.getTemplateById(TemplateReader.CBUFF, buff)?.skilltype ?? 0) % 3;

/** The legion's skill that has the effect `buff`, a row of `CBUFF`. */
function skillOfLegion(buff: number) {
  const levels = TemplateReader.getTemplateArray(TemplateReader.FACTION_SKILL_LV);
  const levelId = levels.find(({ CBuff }) => CBuff === buff)?.id ?? 0;
  // The id of a skill's level is 100 times the id of the skill, plus the level.
  return TemplateReader.getTemplateById(TemplateReader.FACTION_SKILL, Math.floor(levelId / 100));
}

interface UsedBuff {
  legionID: number;
  playerName: string;
  buffID: number;
}

/** Shows the skills that both sides have used in the war. */
export class CityWarSkillsView {
  private m_aryBuffDataLeft: UsedBuff[] = [];
  private m_aryBuffDataRight: UsedBuff[] = [];
  /** Seconds for which this scene has been shown. */
  private seconds = 0;

  constructor(
    private readonly ui: Ui,
    private readonly above: Above,
    private readonly field: CityWarBattleField,
    private readonly effectLayer: Container,
    private readonly city: () => CityCellData | null,
  ) {}

  private get tech() {
    return CityWarLogic.cityWarData?.cityTech ?? {};
  }

  private isAttacker(legion: number | string): boolean {
    return String(legion) === this.city()?.m_strAtkName;
  }

  update(): void {
    this.propFefresh();
    this.eventCitySkillUpdate();
  }

  /** Shows the attack bonus of each side. Only wars between legions have one. */
  propFefresh(): void {
    const city = this.city();
    const isLegionWar = !!city && CityWarLogic.cityWarData?.warType === WarType.LEGION;
    this.showAttackBonus('text_skill_prop1', isLegionWar ? city.m_strAtkName : '');
    this.showAttackBonus('text_skill_prop2', isLegionWar ? city.m_nLegionID : '');
    // A second line needs room below the name of its side. The defenders' one also has the number of guards.
    const head = this.ui.getChild('com_head');
    head.setPage('c_bonus_l', this.ui.getChild('text_skill_prop1').visible);
    const hasGuards = !!CityWarLogic.cityWarData?.defTotalNpc;
    head.setPage('c_bonus_r', hasGuards || this.ui.getChild('text_skill_prop2').visible);
  }

  private showAttackBonus(name: 'text_skill_prop1' | 'text_skill_prop2', legion: number | string): void {
    // The value is in hundredths of a percent.
    const bonus = legion ? CityWarLogic.cityWarData!.getCityTechProp(legion, 'atk').percentageValue : 0;
    const label = this.ui.getChild(name);
    label.visible = bonus > 0;
    label.text = bonus ? TemplateReader.getLanguageById2(Text.ATTACK_BONUS, bonus / 100) : '';
  }

  /** Lists the players who have used one of their own skills: attackers on the left, defenders on the right. */
  eventCitySkillUpdate(): void {
    const used = this.usedByPlayers();
    this.m_aryBuffDataLeft = used.filter(({ legionID }) => this.isAttacker(legionID));
    this.m_aryBuffDataRight = used.filter(({ legionID }) => !this.isAttacker(legionID));
    this.showUsed('com_cheer1', this.m_aryBuffDataLeft);
    this.showUsed('com_cheer2', this.m_aryBuffDataRight);
    this.updateAllBuffIcon();
    this.placeIcons();
  }

  /**
   * Places the icons of used skills beside the names of the sides, on the outside. On narrow screens there is no room, so
   * they are below the names.
   */
  private placeIcons(): void {
    const { ui } = this;
    const [leftNotice, rightNotice] = [ui.getChild('com_cheer1'), ui.getChild('com_cheer2')];
    const [leftIcons, rightIcons] = [ui.getChild('lst_cityskill1'), ui.getChild('lst_cityskill2')];
    const hasRoom = leftNotice.x > ICON_WIDTH;
    const top = hasRoom ? leftNotice.y - ICONS_HIGHER : leftNotice.y + leftNotice.height + ICONS_HIGHER;
    leftIcons.setXY(leftNotice.x - (hasRoom ? leftIcons.width : 0), top);
    rightIcons.setXY(rightNotice.x + (hasRoom ? rightNotice.width : 0), top);
  }

  /** Skills of their own that players of all legions have used in this war. */
  private usedByPlayers(): UsedBuff[] {
    const used: UsedBuff[] = [];
    for (const [legion, { selfUseInfo: skillsByPlayer, selfName: names }] of Object.entries(this.tech))
      for (const [player, skills] of Object.entries(skillsByPlayer))
        for (const skill of splitList(skills))
          used.push({ legionID: Number(legion), playerName: names[player] ?? '', buffID: Number(skill) });
    return used;
  }

  /** Lists the used skills of one side's players, and the attack bonus that they give together. */
  private showUsed(boxName: 'com_cheer1' | 'com_cheer2', used: UsedBuff[]): void {
    const box = this.ui.getChild(boxName);
    box.visible = used.length > 0;
    const attackBonus = used
      .filter(({ buffID }) => kindOf(buffID) === SkillKind.ATTACK)
      .reduce((sum, { buffID }) => sum + percentOf(buffID), 0);
    box.getChild('text_desc').text = attackBonus
      ? TemplateReader.getLanguageById2(BONUS_OF_SIDE_TEXT, attackBonus)
      : '';
    const list = box.getChild('lst_cheer');
    list.itemRenderer = (index, row) => {
      const { playerName, buffID } = used[index];
      const skillName = TemplateReader.getTemplateById(TemplateReader.CBUFF, buffID)?.name ?? '';
      row.getChild('title').text = `${playerName}: ${skillName}`;
    };
    if (used.length > SHORT_LIST) list.setVirtualAndLoop();
    else list.setVirtual();
    list.numItems = used.length;
  }

  /** Shows the next used skill of each list from time to time, because players cannot scroll the lists. */
  eachSecond(): void {
    this.placeIcons();
    this.seconds++;
    if (this.seconds % SECONDS_PER_SKILL) return;
    for (const box of ['com_cheer1', 'com_cheer2'] as const) {
      const list = this.ui.getChild(box).getChild('lst_cheer');
      const { numItems: count } = list;
      if (count > SHORT_LIST) list.scrollPane!.scrollDown();
      else if (count > 1) list.scrollToView((this.seconds / SECONDS_PER_SKILL) % count);
    }
  }

  /**
   * Shows the used skills that reduce fatigue, as icons. Those of the defenders are on the attackers' side, and the other
   * way round.
   */
  updateAllBuffIcon(): void {
    const usesByDefenders = new Map<number, number>();
    const usesByAttackers = new Map<number, number>();
    for (const [legion, { strMap }] of Object.entries(this.tech)) {
      // `fatigueData` is "skill:number of uses".
      const [buff, count] = (strMap.fatigueData ?? '').split(':').map(Number);
      if (!buff || !count) continue;
      const uses = this.isAttacker(legion) ? usesByAttackers : usesByDefenders;
      uses.set(buff, (uses.get(buff) ?? 0) + count);
    }
    this.showBuffIcons('lst_cityskill1', usesByDefenders);
    this.showBuffIcons('lst_cityskill2', usesByAttackers);
  }

  /** Shows an icon for each used skill, with the number of its uses. `uses`: numbers by the skill's id in `CBUFF`. */
  private showBuffIcons(listName: 'lst_cityskill1' | 'lst_cityskill2', uses: ReadonlyMap<number, number>): void {
    const entries = [...uses].sort(([buffA], [buffB]) => buffA - buffB);
    const list = this.ui.getChild(listName);
    list.itemRenderer = (index, item) => {
      const [buff, count] = entries[index];
      item.getChild('lod').url = ResConfig.getLegionSkillIcon(skillOfLegion(buff)?.icon ?? buff);
      item.getChild('title').text = String(count);
      item.offAll(this).onClick(this, () => openPanel(PanelManageIdx.CITY_WAR_SKILL_INFO, { param: String(buff) }));
    };
    list.numItems = entries.length;
  }

  /**
   * Shows the effect of a used skill, and a prompt about it. `changes` contains the groups that the skill has added
   * (`addInfo`), and those that have recovered from their fatigue (`fatigueInfo`).
   */
  legionUse(user: number, buffId: number, legion: number, changes: Record<string, string>): void {
    // Updates the attack bonuses of both sides.
    this.propFefresh();
    const buff = TemplateReader.getTemplateById(TemplateReader.CBUFF, buffId);
    if (!buff) return;
    const { addInfo: addedGroups, fatigueInfo: recoveredGroups } = changes;
    const hasAddedGroups = kindOf(buffId) === SkillKind.RESERVES && !!addedGroups;
    if (hasAddedGroups) {
      const groupCount = this.showReserves(legion, addedGroups);
      this.promptUse(buff, groupCount, user, legion);
      return;
    }
    this.showEffect(buff, legion, recoveredGroups);
    const percentage = percentOf(buffId);
    this.promptUse(buff, percentage, user, legion);
  }

  /** Shows the effect of a skill that strengthens a legion's groups. `recovered`: see `refreshRested`. */
  private showEffect({ id, skilltype }: TableRows['CBUFF'], legion: number, recovered: string | undefined): void {
    const kind = kindOf(id);
    if (kind === SkillKind.ATTACK) this.updateAttackBonus(legion);
    if (kind === SkillKind.REDUCE_FATIGUE && recovered) {
      const isForWholeLegion = skilltype === LEGION_FATIGUE_SKILL;
      this.refreshRested(recovered, isForWholeLegion ? EFF_RESTED : EFF_RESTED_BY_MEMBER);
    }
  }

  /**
   * Shows a prompt about a skill that a legion has used. Skills of its members have no texts here: `dayBuffNews` has
   * them.
   */
  private promptUse({ skilltype, name }: TableRows['CBUFF'], amount: number, user: number, legion: number): void {
    const newsIndex = skilltype - 1;
    const isLeaderOfLegion = legion === LegionData.inst.legionID && LegionData.inst.ownJob <= LAST_LEADER_JOB;
    if (isLeaderOfLegion && OWN_NEWS[newsIndex]) prompt(OWN_NEWS[newsIndex], name, amount);
    else if (NEWS[newsIndex]) prompt(NEWS[newsIndex], this.labelOf(user, legion), name, amount);
  }

  /** How the prompt names the player who has used a skill: as leader, as member, or as enemy. */
  private labelOf(user: number, legion: number): string {
    if (legion !== LegionData.inst.legionID) return TemplateReader.getLanguageById(ENEMY_TEXT);
    const isLeader = Number(LegionData.getLegionSimpleInfo(legion)?.leaderUid) === user;
    return TemplateReader.getLanguageById(isLeader ? LEADER_TEXT : MEMBER_TEXT);
  }

  /**
   * Shows where groups were added, and returns their number. `added`: "line:number,…" with the lines 1 to 3, or 0 for
   * the garrison.
   */
  private showReserves(legion: number, added: string): number {
    const side = this.isAttacker(legion) ? 'atk' : 'def';
    let sum = 0;
    for (const entry of splitList(added)) {
      const [line, count] = entry.split(':').map(Number);
      sum += count;
      this.showAdded(this.groupCountOf(side, line), count);
    }
    return sum;
  }

  /** The displayed number of groups on a battle line (1 to 3) or, for line 0 of the defenders, in the garrison. */
  private groupCountOf(side: 'atk' | 'def', line: number): UiObject {
    const isGarrison = !line && side === 'def';
    if (isGarrison) return this.ui.getChild('com_head').getChild('txt_npcnum_r');
    return this.above.getChild(`com_${side}_${(line || 1) as 1 | 2 | 3}`);
  }

  /** Shows "+3" and an effect above a displayed number of groups that has grown by 3. */
  private showAdded(groupCount: UiObject, added: number | string): void {
    const pop = this.above.getChild('com_pop');
    const place = groupCount.localToStage(groupCount.width / 2, 0);
    const { x, y: above } = pop.stageToLocal(place.x, place.y);
    // Text above the upper edge of the screen would be invisible, so limit its position.
    const y = Math.max(above, pop.stageToLocal(0, 0).y + 1.5 * EFFECT_HEIGHT);
    BattleEffectPlay.playCityWarEff(EFF_CHEER, [this.effectLayer, this.effectLayer], x, y, EFFECT_HEIGHT);
    BattleTextPlay.addTxt(pop.node, BattleText.TEXT_NUM_RECOVER, `+${added}`, 1, x, y - EFFECT_HEIGHT, TEXT_GAP);
  }

  /** Gives the groups of a legion its new attack bonus, and shows the bonus on their health bars. */
  private updateAttackBonus(legion: number): void {
    const war = CityWarLogic.cityWarData;
    for (const group of war?.groupDataArr ?? [])
      if (group.legionId === legion) group.prop.atk = war!.getCityTechProp(legion, 'atk');
    for (const unit of this.field.groupDisUnits.values()) unit.refreshCityWar();
  }

  /** Updates the fatigue of groups that have recovered. `recovered`: "group:fatigue code,…". */
  private refreshRested(recovered: string, effect: number): void {
    for (const entry of splitList(recovered)) {
      const [uid, fatigueCode] = entry.split(':');
      const group = CityWarLogic.cityWarData?.getGroup(uid);
      if (group) group.cz = Number(fatigueCode);
      this.playOver(uid, effect);
    }
  }

  /** Plays the effect of a skill over a group, and redraws the group with its new values. */
  private playOver(uid: string | number, effect: number): void {
    const unit = this.field.getGroupDis(uid);
    if (!unit) return;
    const height = unit.data?.height ?? EFFECT_HEIGHT;
    BattleEffectPlay.playCityWarEff(effect, [this.effectLayer, this.effectLayer], unit.x, unit.y, height);
    unit.refreshCityWar();
  }

  /**
   * Plays the animation of a used skill. `RESERVES` shows how many groups were added on each battle line (`added`). Other
   * skills are shown over all groups of the legion.
   */
  skillEffPlay(kind: number, legion: number, added: Record<string, number>): void {
    if (kind === SkillEffect.RESERVES) {
      this.showAddedAttackers(added);
      return;
    }
    for (const [uid, unit] of this.field.groupDisUnits) {
      if (unit.data?.legionId !== legion) continue;
      if (kind === SkillEffect.CHEER) this.playOver(uid, EFF_CHEER);
      else unit.addEff(ATTACK_BONUS_ANIMATION);
    }
  }

  /** Shows how many groups were added to the attackers. `added` contains their number by battle line, counted from 0. */
  private showAddedAttackers(added: Record<string, number>): void {
    for (const line of LINES) if (line in added) this.showAdded(this.groupCountOf('atk', line + 1), added[line]);
  }
}

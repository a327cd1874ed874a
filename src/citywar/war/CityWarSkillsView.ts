import type { Container } from 'pixi.js';
import { BattleConfig } from '../../battle/sim/BattleConfig';
import { BattleEffectPlay } from '../../battle/view/BattleEffectPlay';
import { BattleText } from '../../battle/view/BattleText';
import { BattleTextPlay } from '../../battle/view/BattleTextPlay';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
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
 * Ids of the prompts about used skills; the index is `skilltype` - 1. Leaders of the legion that has used the skill get
 * `OWN_NEWS`. All other players get `NEWS`, which also names the user.
 */
const OWN_NEWS: readonly TextId[] = [601897, 601896, 601895];
const NEWS: readonly TextId[] = [601903, 601902, 601901];
const ATTACK = 1;
const RESERVES = 2;
const REDUCE_FATIGUE = 0;
/** `skilltype` of a skill that reduces the fatigue of the whole legion. */
const LEGION_FATIGUE_SKILL = 3;
const LAST_LEADER_JOB = 2;
const { EFF_CHEER, EFF_RESTED, EFF_RESTED_BY_MEMBER } = BattleConfig;
const TEXT_GAP = -4;
const EFFECT_HEIGHT = 100;
const SHORT_LIST = 4;

type Ui = UiOf<'CityWar/CityWarScene.com_ui'>;
type Above = UiOf<'CityWar/CityWarScene.com_field.com_field_up'>;

const shareOf = (buff: number): number =>
  Number(TemplateReader.getTemplateById(TemplateReader.CBUFF, buff)?.prop.split('_')[1] ?? 0) / 100;

const kindOf = (buff: number): number =>
  (TemplateReader.getTemplateById(TemplateReader.CBUFF, buff)?.skilltype ?? 0) % 3;

interface UsedBuff {
  legionID: number;
  playerName: string;
  buffID: number;
}

/** Shows the skills that both sides have used in the war. */
export class CityWarSkillsView {
  private m_aryBuffDataLeft: UsedBuff[] = [];
  private m_aryBuffDataRight: UsedBuff[] = [];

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

  /** Shows the attack bonus of each side. */
  propFefresh(): void {
    const city = this.city();
    const war = CityWarLogic.cityWarData;
    const legions = city && war?.warType === WarType.LEGION ? [city.m_strAtkName, city.m_nLegionID] : ['', ''];
    legions.forEach((legion, side) => {
      const share = legion ? war!.getCityTechProp(legion, 'atk').percentageValue : 0;
      this.ui.getChild(side ? 'text_skill_prop2' : 'text_skill_prop1').text = share
        ? TemplateReader.getLanguageById2(Text.ATTACK_BONUS, share / 100)
        : '';
    });
  }

  /** Lists the players who have used one of their own skills, as opposed to skills of a legion. */
  eventCitySkillUpdate(): void {
    const used = Object.entries(this.tech).flatMap(([legion, { selfUseInfo, selfName }]) =>
      Object.entries(selfUseInfo).flatMap(([player, buffs]) =>
        splitList(buffs).map((buff) => ({
          legionID: Number(legion),
          playerName: selfName[player] ?? '',
          buffID: Number(buff),
        })),
      ),
    );
    this.m_aryBuffDataLeft = used.filter(({ legionID }) => this.isAttacker(legionID));
    this.m_aryBuffDataRight = used.filter(({ legionID }) => !this.isAttacker(legionID));
    this.showUsed('com_cheer1', this.m_aryBuffDataLeft);
    this.showUsed('com_cheer2', this.m_aryBuffDataRight);
    this.updateAllBuffIcon();
  }

  private showUsed(name: 'com_cheer1' | 'com_cheer2', used: UsedBuff[]): void {
    const box = this.ui.getChild(name);
    box.visible = used.length > 0;
    const share = used
      .filter(({ buffID }) => kindOf(buffID) === ATTACK)
      .reduce((sum, { buffID }) => sum + shareOf(buffID), 0);
    box.getChild('text_desc').text = share ? TemplateReader.getLanguageById2(BONUS_OF_SIDE_TEXT, share) : '';
    const list = box.getChild('lst_cheer');
    list.itemRenderer = (index, row) => {
      const { playerName, buffID } = used[index];
      const name = TemplateReader.getTemplateById(TemplateReader.CBUFF, buffID)?.name ?? '';
      row.getChild('title').text = `${playerName}: ${name}`;
    };
    list.numItems = used.length;
    if (used.length > SHORT_LIST) list.scrollToView(used.length - 1);
  }

  /**
   * Shows icons for the skills that reduce fatigue. Icons for skills of the attackers are on the defenders' side, and
   * the other way round.
   */
  updateAllBuffIcon(): void {
    const leftCounts = new Map<number, number>();
    const rightCounts = new Map<number, number>();
    for (const [legion, { strMap }] of Object.entries(this.tech)) {
      const [buff, count] = (strMap.fatigueData ?? '').split(':').map(Number);
      if (!buff || !count) continue;
      const side = this.isAttacker(legion) ? rightCounts : leftCounts;
      side.set(buff, (side.get(buff) ?? 0) + count);
    }
    for (const [name, side] of [
      ['lst_cityskill1', leftCounts],
      ['lst_cityskill2', rightCounts],
    ] as const) {
      const entries = [...side].sort(([a], [b]) => a - b);
      const list = this.ui.getChild(name);
      list.itemRenderer = (index, item) => {
        const [buff, count] = entries[index];
        const level = TemplateReader.getTemplateArray(TemplateReader.FACTION_SKILL_LV).find(
          ({ CBuff }) => CBuff === buff,
        );
        const skill = TemplateReader.getTemplateById(TemplateReader.FACTION_SKILL, Math.floor((level?.id ?? 0) / 100));
        item.getChild('lod').url = ResConfig.getLegionSkillIcon(skill?.icon ?? buff);
        item.getChild('title').text = String(count);
        item.offAll(this).onClick(this, () => openPanel(PanelManageIdx.CITY_WAR_SKILL_INFO, { param: String(buff) }));
      };
      list.numItems = entries.length;
    }
  }

  /** Shows the effect of a used skill, and a prompt that names its user. */
  legionUse(user: number, buffId: number, legion: number, record: Record<string, string>): void {
    this.propFefresh();
    const buff = TemplateReader.getTemplateById(TemplateReader.CBUFF, buffId);
    if (!buff) return;
    const kind = buff.skilltype % 3;
    let value = shareOf(buffId);
    if (kind === RESERVES && record.addInfo) value = this.showReserves(legion, record.addInfo);
    else if (kind === ATTACK) this.updateAttackBonus(legion);
    else if (kind === REDUCE_FATIGUE && record.fatigueInfo)
      this.refreshRested(
        record.fatigueInfo,
        buff.skilltype === LEGION_FATIGUE_SKILL ? EFF_RESTED : EFF_RESTED_BY_MEMBER,
      );
    const texts = buff.skilltype - 1;
    const isOwn = legion === LegionData.inst.legionID;
    if (isOwn && LegionData.inst.ownJob <= LAST_LEADER_JOB && OWN_NEWS[texts])
      prompt(OWN_NEWS[texts], buff.name, value);
    else if (NEWS[texts]) prompt(NEWS[texts], this.labelOf(user, legion), buff.name, value);
  }

  private labelOf(user: number, legion: number): string {
    if (legion !== LegionData.inst.legionID) return TemplateReader.getLanguageById(ENEMY_TEXT);
    const isLeader = Number(LegionData.getLegionSimpleInfo(legion)?.leaderUid) === user;
    return TemplateReader.getLanguageById(isLeader ? LEADER_TEXT : MEMBER_TEXT);
  }

  private showReserves(legion: number, added: string): number {
    const side = this.isAttacker(legion) ? 'atk' : 'def';
    let sum = 0;
    for (const entry of splitList(added)) {
      const [line, count] = entry.split(':').map(Number);
      sum += count;
      // `line` 0 means the garrison instead of a battle line. Only defenders have a garrison.
      const isGarrison = !line && side === 'def';
      const text = isGarrison
        ? this.ui.getChild('com_head').getChild('txt_npcnum_r')
        : this.above.getChild(`com_${side}_${(line || 1) as 1 | 2 | 3}`);
      this.showAdded(text, count);
    }
    return sum;
  }

  private showAdded(count: UiObject, value: number | string): void {
    const pop = this.above.getChild('com_pop');
    const place = count.localToStage(count.width / 2, 0);
    const { x, y: above } = pop.stageToLocal(place.x, place.y);
    // Text above the upper edge of the screen would be invisible, so limit its position.
    const y = Math.max(above, pop.stageToLocal(0, 0).y + 1.5 * EFFECT_HEIGHT);
    BattleEffectPlay.playCityWarEff(EFF_CHEER, [this.effectLayer, this.effectLayer], x, y, EFFECT_HEIGHT);
    BattleTextPlay.addTxt(pop.node, BattleText.TEXT_NUM_RECOVER, `+${value}`, 1, x, y - EFFECT_HEIGHT, TEXT_GAP);
  }

  private updateAttackBonus(legion: number): void {
    const war = CityWarLogic.cityWarData;
    for (const group of war?.groupDataArr ?? [])
      if (group.legionId === legion) group.prop.atk = war!.getCityTechProp(legion, 'atk');
    for (const unit of this.field.groupDisUnits.values()) unit.refreshCityWar();
  }

  private refreshRested(rested: string, effect: number): void {
    for (const entry of splitList(rested)) {
      const [uid, code] = entry.split(':');
      const group = CityWarLogic.cityWarData?.getGroup(uid);
      if (group) group.cz = Number(code);
      this.playOver(uid, effect);
    }
  }

  private playOver(uid: string | number, effect: number): void {
    const unit = this.field.getGroupDis(uid);
    if (!unit) return;
    const height = unit.data?.height ?? EFFECT_HEIGHT;
    BattleEffectPlay.playCityWarEff(effect, [this.effectLayer, this.effectLayer], unit.x, unit.y, height);
    unit.refreshCityWar();
  }

  /**
   * Shows the effect of a used skill. `kind`: a `SkillEffect`, or any other value for the attack animation over the
   * groups of the legion that has used the skill.
   */
  skillEffPlay(kind: number, legion: number, values: Record<string, number>): void {
    if (kind === SkillEffect.RESERVES) {
      for (const [line, value] of Object.entries(values))
        if (LINES.includes(Number(line) as 0))
          this.showAdded(this.above.getChild(`com_atk_${(Number(line) + 1) as 1}`), value);
      return;
    }
    for (const [uid, unit] of this.field.groupDisUnits)
      if (unit.data?.legionId === legion) {
        if (kind === SkillEffect.CHEER) this.playOver(uid, EFF_CHEER);
        else unit.addEff('ani_hero_f');
      }
  }
}

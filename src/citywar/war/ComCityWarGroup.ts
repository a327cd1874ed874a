import { ComFunConfig } from '../../core/ComFunConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { LegionData } from '../../legion/LegionData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { CityWarLogic } from '../CityWarLogic';
import { PlayerGroupsData } from '../PlayerGroupsData';
import type { CityWarGroupData } from './CityWarGroupData';

/** Numbers of the slots for the heroes of a group. */
const HEROES = [1, 2, 3, 4, 5] as const;
/** Means "none" in the list of heroes, and as the id of a legion. */
const NOBODY = '-1';
/** Id in place of a hero's id for groups without a portrait. */
const NO_HEAD = 1;
const NO_LEGION_TEXT = 501118;
const FATIGUE_TEXT = 106099;
const ATTACK_TEXT = 601898;

/**
 * Reads the description of a group. `info` has the form
 * "?,?,name,hero,level,power,kills,legion,?,heroes,avatar frame,fatigue code,VIP badge". The fields marked "?" are not
 * shown.
 */
function readGroup(info: string) {
  const [, , name, leader, level, power, kills, legionUid, , heroes = '', frame = '', fatigueCode = '', vipBadge = ''] =
    info.split(',');
  const fatigue = `${CityWarLogic.getWeakByKills(Number(kills), Number(fatigueCode))}%`;
  return { name, leader, level, power, legionUid, heroes, frame, fatigue, vipBadge };
}

/** Number of heroes whose slots leave room for the leader's figure. */
const MOST_BESIDE_FIGURE = 2;

/** Draws the component `group_card`, which describes a group: its heroes, power, kills and fatigue. */
export class ComCityWarGroup {
  /** Describes a group on a card. `info`: see `readGroup`. */
  static setData(card: UiOf<'CityWar/group_card'>, info: string): void {
    const { name, leader, level, power, legionUid, heroes, frame, fatigue, vipBadge } = readGroup(info);
    // Shows the badges of the player's VIP membership on the publishing platform.
    ComFunConfig.updateBlueVipObj(card, vipBadge);
    ComCityWarGroup.showHeroes(card, heroes);
    const text = TemplateReader.getLanguageById2;
    card.getChild('text_name').text = name;
    card.getChild('text_lv').text = Number(level) ? text(Text.BUILDING_LEVEL, level) : '';
    card.getChild('com_power').getChild('text_power').text = ComFunConfig.frameValue2(Number(power));
    const legion = LegionData.getLegionSimpleInfo(Number(legionUid));
    card.getChild('text_team').text = legion?.strName ?? text(NO_LEGION_TEXT);
    ComCityWarGroup.showLeader(card, leader, frame);
    card.getChild('text_pld').text = text(FATIGUE_TEXT, fatigue, fatigue);
    ComCityWarGroup.showAttackBonus(card, legionUid);
  }

  /** Shows the attack bonus that the group has by skills of its legion. */
  private static showAttackBonus(card: UiOf<'CityWar/group_card'>, legionUid: string): void {
    // In hundredths of a percent.
    const bonus = CityWarLogic.cityWarData?.getCityTechProp(legionUid, 'atk').percentageValue;
    card.getChild('text_skill').text = bonus ? TemplateReader.getLanguageById2(ATTACK_TEXT, bonus / 100) : '';
  }

  /** Shows the head of the group's leader in his player's avatar frame. */
  private static showLeader(card: UiOf<'CityWar/group_card'>, leader: string, frame: string): void {
    const portrait = card.getChild('com_head2');
    portrait.visible = Number(leader) !== NO_HEAD;
    if (!portrait.visible) return;
    ComSlot.setComSlot(portrait, `${ComSlot.HERO}:${leader}:1`, false);
    PlayerHeadFrameLogic.updateHead(portrait, `${leader}:${frame || 0}`);
  }

  /** Shows the heroes of a group. `heroes`: "id_level_?_star_potential|…". */
  private static showHeroes(card: UiOf<'CityWar/group_card'>, heroes: string): void {
    const team = heroes.split('|').filter((hero) => hero !== NOBODY);
    HEROES.forEach((place, i) => {
      const slot = card.getChild(`com_hero${place}`);
      const [id, level, , star, potential] = (team[i] ?? '').split('_');
      slot.visible = i < team.length;
      const hasHero = potential !== undefined;
      if (hasHero) ComSlot.setComSlot(slot, `${ComSlot.HERO}:${id}:${level}`, false, Number(star), Number(potential));
      else ComSlot.clear(slot);
    });
    // The whole leader stands where larger groups have their other heroes.
    const figure = card.getChild('lod_figure');
    figure.visible = team.length <= MOST_BESIDE_FIGURE;
    const [leader] = team[0]?.split('_') ?? [];
    if (figure.visible && leader) ComFunConfig.createHeroSpineAni(figure, null, leader);
  }

  /** Heroes of a group as `showHeroes` expects them. The client knows only the leader of another player's group. */
  private static heroesOf({ self, uId, icon: leader, citylevel }: CityWarGroupData): string {
    const ownGroup = self
      ? [...PlayerGroupsData.inst.mapGroups.values()].find(({ nBattleUID }) => nBattleUID === Number(uId))
      : null;
    if (!ownGroup) return `${leader}_${citylevel}_0_0_0`;
    return ownGroup.aryValidHeroID.map((id) => ComCityWarGroup.heroText(id)).join('|');
  }

  /** Returns the text from which `setData` draws the description of a group. Fields that `setData` does not show are 0. */
  static textOf(group: CityWarGroupData): string {
    const heroes = ComCityWarGroup.heroesOf(group);
    const isNpcGroup = !group.type;
    const level = isNpcGroup ? group.citylevel : 0;
    // Show `maxhp` as the power of the group: `hp` would reveal the result of a duel that is still being played.
    const { icon, name, maxhp, kills, legionId, headFrame, cz, nKXBlueStr } = group;
    return [0, 0, name, icon, level, maxhp, kills, legionId || NOBODY, 0, heroes, headFrame, cz, nKXBlueStr].join(',');
  }

  private static heroText(id: number): string {
    const hero = HeroData.getHeroById(id);
    return hero ? `${id}_${hero.lv}_0_${hero.star}_${hero.potential}` : `${id}_1_0_0_0`;
  }
}

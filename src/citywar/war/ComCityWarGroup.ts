import { ComFunConfig } from '../../core/ComFunConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { LegionData } from '../../legion/LegionData';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { CityWarLogic } from '../CityWarLogic';
import type { CityWarGroupData } from './CityWarGroupData';

/** Numbers of the slots for the heroes of a group. */
const HEROES = [1, 2, 3, 4, 5] as const;
/** Means "none" in the list of heroes, and as the id of a legion. */
const NOBODY = '-1';
const NO_LEGION_TEXT = 501118;
const FATIGUE_TEXT = 106099;
const ATTACK_TEXT = 601898;

/**
 * Reads the description of a group. `info` has the form
 * "?,?,name,hero,level,power,kills,legion,?,heroes,avatar frame,fatigue code,VIP badge". The card does not show the player's
 * avatar (`hero` and `avatar frame`) and the fields marked "?".
 */
function readGroup(info: string) {
  const [, , name, , level, power, kills, legionUid, , heroes = '', , fatigueCode = '', vipBadge = ''] =
    info.split(',');
  const fatigue = CityWarLogic.getWeakByKills(Number(kills), Number(fatigueCode));
  return { name, level, power, legionUid, heroes, fatigue, vipBadge };
}

/** Draws the component `group_card`, which describes a group: its heroes, power, kills and fatigue. */
export class ComCityWarGroup {
  /** Describes a group on a card. `info`: see `readGroup`. The leader looks to the right, or with `turned` to the left. */
  static setData(card: UiOf<'CityWar/group_card'>, info: string, turned = false): void {
    const { name, level, power, legionUid, heroes, fatigue, vipBadge } = readGroup(info);
    // Shows the badges of the player's VIP membership on the publishing platform.
    ComFunConfig.updateBlueVipObj(card, vipBadge);
    ComCityWarGroup.showHeroes(card, heroes, turned);
    const text = TemplateReader.getLanguageById2;
    card.getChild('text_name').text = name;
    card.getChild('text_lv').text = Number(level) ? text(Text.BUILDING_LEVEL, level) : '';
    card.getChild('com_power').getChild('text_power').text = ComFunConfig.frameValue2(Number(power));
    const legion = LegionData.getLegionSimpleInfo(Number(legionUid));
    card.getChild('text_team').text = legion?.strName ?? text(NO_LEGION_TEXT);
    const fatigueBar = card.getChild('bar_pld');
    fatigueBar.visible = fatigue > 0;
    fatigueBar.value = fatigue;
    card.getChild('text_pld').text = text(FATIGUE_TEXT, `${fatigue}%`, `${fatigue}%`);
    ComCityWarGroup.showAttackBonus(card, legionUid);
  }

  /** Shows the attack bonus that the group has by skills of its legion. */
  private static showAttackBonus(card: UiOf<'CityWar/group_card'>, legionUid: string): void {
    // In hundredths of a percent.
    const bonus = CityWarLogic.cityWarData?.getCityTechProp(legionUid, 'atk').percentageValue;
    card.getChild('text_skill').text = bonus ? TemplateReader.getLanguageById2(ATTACK_TEXT, bonus / 100) : '';
  }

  /**
   * Shows the heroes of a group, and their leader, who is the first, as a large figure. `heroes`:
   * "id_level_?_star_potential|…".
   */
  private static showHeroes(card: UiOf<'CityWar/group_card'>, heroes: string, turned: boolean): void {
    const team = heroes.split('|').filter((hero) => hero !== NOBODY);
    HEROES.forEach((place, i) => {
      const slot = card.getChild(`com_hero${place}`);
      const [id, level, , star, potential] = (team[i] ?? '').split('_');
      slot.visible = i < team.length;
      const hasHero = potential !== undefined;
      if (hasHero) ComSlot.setComSlot(slot, `${ComSlot.HERO}:${id}:${level}`, false, Number(star), Number(potential));
      else ComSlot.clear(slot);
    });
    const figure = card.getChild('lod_figure');
    const [leader] = team[0]?.split('_') ?? [];
    if (leader) ComFunConfig.createHeroSpineAni(figure, null, leader, true, false, { x: 0, y: 0, turned });
    else figure.visible = false;
  }

  /** Returns the text from which `setData` draws the description of a group. Fields that `setData` does not show are 0. */
  static textOf(group: CityWarGroupData): string {
    const { name, maxhp, kills, legionId, headFrame, cz, nKXBlueStr, icon: leader } = group;
    const isNpcGroup = !group.type;
    const level = isNpcGroup ? group.citylevel : group.playerLevel;
    // An NPC group only has a leader.
    const heroes = group.heroes || `${leader}_${level}_0_0_0`;
    // Show `maxhp` as the power of the group: `hp` would reveal the result of a duel that is still being played.
    const owner = [name, leader, level, maxhp, kills, legionId || NOBODY];
    return [0, 0, ...owner, 0, heroes, headFrame, cz, nKXBlueStr].join(',');
  }
}

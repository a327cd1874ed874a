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

const HEROES = [1, 2, 3, 4, 5] as const;
const NOBODY = '-1';
const NO_HEAD = 1;
const NO_LEGION_TEXT = 501118;
const FATIGUE_TEXT = 106099;
const ATTACK_TEXT = 601898;

/** Draws the component `group_card`, which describes a group: its heroes, power, kills and fatigue. */
export class ComCityWarGroup {
  static setData(card: UiOf<'CityWar/group_card'>, info: string): void {
    const fields = info.split(',');
    const [, , name, head, level, power, kills, legionUid] = fields;
    const [heroes = '', frame = '', code = ''] = fields.slice(9);
    ComFunConfig.updateBlueVipObj(card, fields[12] ?? '');
    const team = heroes.split('|').filter((hero) => hero !== NOBODY);
    HEROES.forEach((place, i) => {
      const slot = card.getChild(`com_hero${place}`);
      const [id, heroLevel, , star, potential] = (team[i] ?? '').split('_');
      slot.visible = i < team.length;
      if (potential !== undefined)
        ComSlot.setComSlot(slot, `${ComSlot.HERO}:${id}:${heroLevel}`, false, Number(star), Number(potential));
      else ComSlot.clear(slot);
    });
    const text = TemplateReader.getLanguageById2;
    card.getChild('text_name').text = name;
    card.getChild('text_lv').text = Number(level) ? text(Text.BUILDING_LEVEL, level) : '';
    card.getChild('com_power').getChild('text_power').text = ComFunConfig.frameValue2(Number(power));
    const legion = LegionData.getLegionSimpleInfo(Number(legionUid));
    card.getChild('text_team').text = legion?.strName ?? text(NO_LEGION_TEXT);
    const picture = card.getChild('com_head2');
    picture.visible = Number(head) !== NO_HEAD;
    if (picture.visible) {
      ComSlot.setComSlot(picture, `${ComSlot.HERO}:${head}:1`, false);
      PlayerHeadFrameLogic.updateHead(picture, `${head}:${frame || 0}`);
    }
    const fatigue = `${CityWarLogic.getWeakByKills(Number(kills), Number(code))}%`;
    card.getChild('text_pld').text = text(FATIGUE_TEXT, fatigue, fatigue);
    const share = CityWarLogic.cityWarData?.getCityTechProp(legionUid, 'atk').percentageValue;
    card.getChild('text_skill').text = share ? text(ATTACK_TEXT, share / 100) : '';
  }

  /**
   * Returns the text from which `setData` draws the description of a group. For the group of another player, it
   * contains only the leader and no other heroes.
   */
  static textOf(group: CityWarGroupData): string {
    const ownGroup = group.self
      ? [...PlayerGroupsData.inst.mapGroups.values()].find(({ nBattleUID }) => nBattleUID === Number(group.uId))
      : null;
    const heroes = ownGroup
      ? ownGroup.aryValidHeroID.map((id) => ComCityWarGroup.heroText(id)).join('|')
      : `${group.icon}_${group.citylevel}_0_0_0`;
    const level = group.type ? 0 : group.citylevel;
    // Show `maxhp` as the power of the group: `hp` would reveal the result of a duel that is still being played.
    const { icon, name, maxhp, kills, legionId, headFrame, cz, nKXBlueStr } = group;
    return [0, 0, name, icon, level, maxhp, kills, legionId || NOBODY, 0, heroes, headFrame, cz, nKXBlueStr].join(',');
  }

  private static heroText(id: number): string {
    const hero = HeroData.getHeroById(id);
    return hero ? `${id}_${hero.lv}_0_${hero.star}_${hero.potential}` : `${id}_1_0_0_0`;
  }
}

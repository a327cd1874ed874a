import { num } from '../../../core/num';
import { ResConfig } from '../../../core/ResConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import type { UiOf } from '../../../engine/ui/UiComponent';
import type { Messages } from '../../../generated/proto/messages';
import { Page } from '../../../ui/framework/Page';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { attributeLines, attributeText, showAttributes } from '../shared/attributeLines';
import { stack } from './stack';
import { UnitKind } from './sections';
import { getAryPropByTactical } from '../../tactics/tacticGrants';

/** Where the lists of the section begin, below its title. */
const TACTICS_TOP = 46;
type Tactic = Messages['ProtoTactical.TacticalInfo'];
/** Numbers of the sites (positions for one unit) of a tactic. The id of a site is the tactic's id plus its number. */
const SITES_OF_TACTIC = [1, 2, 3, 4, 5];
/** Pages of the controller `is_show`. */
enum Site {
  OCCUPIED,
  EMPTY,
  LOCKED,
}

const methodRow = (id: number) => TemplateReader.getTemplateById(TemplateReader.METHOD, id);

/**
 * Another player's tactics (formations that give attributes) for heroes or for troops, and the units placed in them.
 */
export class HeroDtailsTactical extends Page<'Hero3/com_method'> {
  constructor() {
    super('Hero3/com_method');
  }

  /** Lists the tactics for heroes or for troops, and below them the attributes that they give together. */
  show(allTactics: readonly Tactic[], kind: UnitKind): boolean {
    const { view } = this;
    const tactics = allTactics.filter(({ tid }) => methodRow(tid)?.type === kind);
    const list = view.getChild('list_method');
    list.itemRenderer = (index: number, card: UiOf<'Hero3/com_method.list_method_item'>) =>
      this.drawTactic(tactics[index], card, kind);
    list.numItems = tactics.length;
    const attributes = tactics.flatMap((tactic) => getAryPropByTactical(tactic));
    const attributeList = view.getChild('list_text2');
    showAttributes(attributeList, attributeLines(attributes.map(attributeText)));
    const hasAttributes = attributeList.numItems > 0;
    view.setPage('c_info', !hasAttributes);
    // Places the two lists one below the other and hides empty ones.
    stack(this, TACTICS_TOP, list, attributeList);
    return tactics.length > 0;
  }

  /** Shows a tactic with its level, its skill and its five sites. */
  private drawTactic(
    { tid, lv, star, siteInfos }: Tactic,
    card: UiOf<'Hero3/com_method.list_method_item'>,
    kind: UnitKind,
  ): void {
    const method = methodRow(tid)!;
    const isUnlocked = !!lv;
    card.getChild('title').text = isUnlocked
      ? TemplateReader.getLanguageById2(Text.NAME_AND_LEVEL, method.name, lv)
      : method.name;
    card.getChild('lod').url = ResConfig.getTacticalIcon(method.icon);
    // The id of a row consists of the tactic, its level and its star.
    const levelRow = TemplateReader.getTemplateById(TemplateReader.METHOD_ITEM, `${tid}${lv}${star}`);
    // `maxlv0` is the level at which the skill of a locked tactic is shown.
    const skillLevel = isUnlocked ? (levelRow?.skilllv ?? 1) : method.maxlv0;
    ComSlot.setComSlot(card.getChild('com_slot_skill'), `${ComSlot.SKILL}:${method.skill}:${skillLevel}`);
    const sites = card.getChild('list_hero');
    sites.itemRenderer = (index: number, place: UiOf<'Hero3/com_method.list_method_item.list_hero_item'>) =>
      drawSite(siteInfos[tid + SITES_OF_TACTIC[index]], place, kind);
    sites.numItems = SITES_OF_TACTIC.length;
  }
}

/**
 * Shows a site (position for one unit) of a tactic with the hero or troop type on it. `site` is undefined if the player
 * has not unlocked it.
 */
function drawSite(
  site: Tactic['siteInfos'][number] | undefined,
  place: UiOf<'Hero3/com_method.list_method_item.list_hero_item'>,
  kind: UnitKind,
): void {
  if (!site) {
    place.setPage('is_show', Site.LOCKED);
    return;
  }
  const isOccupied = num(site.uid) !== 0;
  place.setPage('is_show', isOccupied ? Site.OCCUPIED : Site.EMPTY);
  if (!isOccupied) return;
  const slotKind = kind === UnitKind.HERO ? ComSlot.HERO : ComSlot.ARMY;
  const slot = place.getChild('comSlot');
  ComSlot.setComSlot(slot, `${slotKind}:${site.id}:${site.lv}`, true, site.star).setOnClick(false);
}

import { ComFunConfig } from '../../../core/ComFunConfig';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { num } from '../../../core/num';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { ResConfig } from '../../../core/ResConfig';
import { splitList, splitPlaces } from '../../../core/splitList';
import { type RowOf, TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { ARTIFACTS, artifactSums, isSkillStone, propText, SITES } from '../../../court/artifactRules';
import { beastProps } from '../../../court/beastRules';
import { attributesAt } from '../../../court/artifactLevels';
import { artifactRow } from '../../../court/artifactProps';
import { TempleArtifactLogic } from '../../../court/TempleArtifactLogic';
import type { UiComponent, UiOf } from '../../../engine/ui/UiComponent';
import type { UiObject } from '../../../engine/ui/UiObject';
import type { UiList } from '../../../engine/ui/UiList';
import type { Messages } from '../../../generated/proto/messages';
import { Page } from '../../../ui/framework/Page';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { fitTo } from '../detail/fitTo';
import { attributeLines, showAttributes } from '../phantom/cards';

const GAP = 10;
const HEADING_HEIGHT = 32;

/**
 * Places the lists of a section one below the other, from `top` on, some with a heading. Each list becomes as high as
 * its rows. Empty lists are hidden with their headings. The section ends below the last list that is shown.
 */
export function stack(page: Page, top: number, ...parts: (UiList | [heading: UiObject, list: UiList])[]): void {
  let y = top;
  const lists: UiList[] = [];
  for (const part of parts) {
    const [heading, list] = Array.isArray(part) ? part : [null, part];
    lists.push(list);
    const hasRows = list.numItems > 0;
    list.visible = hasRows;
    if (heading) {
      heading.visible = hasRows;
      heading.y = y;
      if (hasRows) y += HEADING_HEIGHT;
    }
    list.y = y;
    if (!hasRows) continue;
    list.resizeToFit();
    y += list.height + GAP;
  }
  const lastShownList = lists.findLast(({ visible }) => visible);
  fitTo(page, lastShownList ?? lists[0]);
}

// God beasts

type Beasts = Messages['ProtoHero.OtherPlayerMountInfo'];

/** The selected god beast of another player, and all beasts that he has awakened. */
export class HeroDtailsGodBeast extends Page<'Hero3/com_beast'> {
  constructor() {
    super('Hero3/com_beast');
  }

  /** Shows the selected beast with its skills, all awakened beasts, and the attributes that they give together. */
  show(beasts: Beasts): boolean {
    const { selMountId, allMountStar, allActMountId, mountIndex: sharedLevel } = beasts;
    const { view } = this;
    const beast = TemplateReader.getTemplateById(TemplateReader.HORSE, selMountId);
    if (!beast) return false;
    const star = allMountStar[selMountId] ?? 0;
    // All beasts of a player share one level.
    const levelRow = TemplateReader.getTemplateById(TemplateReader.HORSELV, sharedLevel);
    view.getChild('lod_beast').url = ResConfig.getHourseHeadUrl(beast.id);
    view.getChild('text_beast_name').text = TemplateReader.getLanguageById2(
      Text.NAME_AND_TIER,
      beast.name,
      levelRow?.lv ?? 1,
    );
    view.getChild('com_star').setPage('c_star', star);
    const openSkills = checkSkill(beasts, beast.sk);
    this.showSkills(openSkills, beast.id, star);
    this.showAwakened(allActMountId);
    const attributeList = view.getChild('list_prop1');
    showAttributes(attributeList, attributeLines([levelRow?.prop, ...getHorseProp(beasts)]));
    attributeList.resizeToFit();
    fitTo(this, attributeList);
    return true;
  }

  private showAwakened(beastIds: readonly number[]): void {
    const list = this.view.getChild('list_beast');
    list.itemRenderer = (index: number, slot: UiComponent) =>
      void ComSlot.setComSlot(slot, `${ComSlot.HORSE}:${beastIds[index]}:0`, false).setOnClick(false);
    list.numItems = beastIds.length;
  }

  /** Shows the skills of the selected beast. A tap on its extra skill also explains how stars improve that skill. */
  private showSkills(skills: ReturnType<typeof checkSkill>, beast: number, star: number): void {
    const list = this.view.getChild('list_beast_skill');
    list.itemRenderer = (index: number, item: UiOf<'Hero3/com_beast.list_beast_skill_item'>) => {
      const { id, level, isExtra } = skills[index];
      const skill = item.getChild('com_skill');
      skill.setPage('c_main', isExtra);
      const slot = skill.getChild('comSlot');
      const opensUsualPopup = !isExtra;
      ComSlot.setComSlot(slot, `${ComSlot.SKILL}:${id}:${level}`, level > 0).setOnClick(opensUsualPopup);
      if (isExtra)
        slot.onClick(this, () =>
          openPanel(PanelManageIdx.VIEW_GODBEAST_EX_SKILLPOP, { star, horseId: beast, skillId: id }),
        );
    };
    list.numItems = skills.length;
  }
}

/**
 * The skills of the selected beast: first the extra skill that its stars have opened, then those with a level.
 * `usualSkills` has the form "kind:skill|skill|…", and `mountSkLvList` their levels in the same order.
 */
function checkSkill({ selMountId, allMountStar, mountSkLvList }: Beasts, usualSkills: string) {
  const star = allMountStar[selMountId] ?? 0;
  const [extra] = (ComFunConfig.getHorseExtraskill(selMountId) ?? []).filter((skill) => skill.star <= star);
  const ids = splitPlaces(usualSkills.split(':')[1], '|').map(Number);
  return [
    ...(extra ? [{ id: extra.skId, level: star, isExtra: true }] : []),
    ...mountSkLvList.flatMap((level, index) => (level ? [{ id: ids[index], level, isExtra: false }] : [])),
  ];
}

/** The attributes of all beasts that the player has awakened. */
function getHorseProp({ allActMountId, allMountStar }: Beasts): string[] {
  const stars = TemplateReader.getTemplateArray(TemplateReader.HORSESTAR);
  return allActMountId.flatMap((id) => {
    const row = TemplateReader.getTemplateById(TemplateReader.HORSE, id);
    return row ? [beastProps(row, stars, allMountStar[id] ?? 0), row.rareprop] : [];
  });
}

// Artifacts

type Artifacts = Messages['ProtoHero.OtherPlayerWeaponInfo'];
type Item = RowOf<typeof TemplateReader.ITEM>;
/** Lists with the attributes of the artifacts of each country. */
const COUNTRY_LISTS = ['list_gow_prop1', 'list_gow_prop2', 'list_gow_prop3'] as const;
const ARTIFACTS_TOP = 42;

/** Pages of the controller `c_state`: a place for a stone in an artifact. */
enum StoneState {
  LOCKED,
  SET,
  EMPTY = 3,
}

/**
 * Country of an artifact, from 0: artifacts 100, 400 and 700 belong to the first, 200, 500 and 800 to the second one.
 */
const countryOf = (artifact: number): number => (artifact / 100 - 1) % COUNTRY_LISTS.length;

function nameWithStar(name: string, star: number): string {
  // `CHINA_NUM` has the ids of the texts for the numbers from 1 on.
  const numeral = TemplateReader.getLanguageById(String(GameDataConfig.CHINA_NUM[star - 1]));
  return TemplateReader.getLanguageById2(Text.NAME_AND_STAR, name, numeral);
}

/** The stones in the artifacts by the id of their site. */
function stonesBySite({ weaponInfos }: Artifacts): Map<number, Item> {
  return new Map(
    weaponInfos.flatMap(({ weaponId: site, stoneUid }) => {
      // The server sends the item ids of other players' stones instead of their uids.
      const stone = TemplateReader.getTemplateById(TemplateReader.ITEM, num(stoneUid));
      return stone ? [[site, stone]] : [];
    }),
  );
}

/** The artifacts of another player with their stones and attributes. */
export class HeroDetailsTempleArtifact extends Page<'Hero3/com_godw'> {
  /** The set stones by the id of their site. */
  private stones = new Map<number, Item>();
  /** Level of the player who owns the artifacts. */
  private playerLevel = 0;

  constructor() {
    super('Hero3/com_godw');
  }

  /** Shows the artifacts that the player's level has unlocked, and above them the attributes that they give. */
  show(info: Artifacts, playerlv: number): boolean {
    const { view } = this;
    this.playerLevel = playerlv;
    this.stones = stonesBySite(info);
    // Attributes of the level that all artifacts share. Those of single artifacts follow, in a list for each country.
    showAttributes(view.getChild('list_text'), attributeLines(attributesAt(info.lv)));
    const unlocked = ARTIFACTS.filter((id) => TempleArtifactLogic.getArtiLvById(id) <= playerlv);
    const countryLists = COUNTRY_LISTS.map((name) => view.getChild(name));
    countryLists.forEach((countryList, country) => {
      const ofCountry = unlocked.filter((id) => countryOf(id) === country);
      showAttributes(countryList, attributeLines(ofCountry.map((id) => this.attributesOf(id))));
    });
    const list = view.getChild('list_god_item');
    list.itemRenderer = (index: number, item: UiOf<'Hero3/com_godw.list_god_item_item'>) =>
      this.drawArtifact(unlocked[index], item, info);
    list.numItems = unlocked.length;
    stack(this, ARTIFACTS_TOP, view.getChild('list_text'), ...countryLists, list);
    return true;
  }

  private stonesIn(artifact: number): Item[] {
    return SITES.flatMap((site) => this.stones.get(artifact + site) ?? []);
  }

  private attributesOf(artifact: number): string {
    const stones = this.stonesIn(artifact).map(({ funid, data }) => ({ kind: funid, data }));
    return propText(artifactSums(artifactRow(artifact)!, stones));
  }

  /** Level of the artifact's skill, which the stone that teaches the skill determines; 1 without such a stone. */
  private getRealLv(artifact: number): number {
    const skillStone = this.stonesIn(artifact).find(({ funid }) => isSkillStone(funid));
    return skillStone ? skillStone.level + 1 : 1;
  }

  /** Shows an artifact with its stars, its stones and its skill. */
  private drawArtifact(
    id: number,
    item: UiOf<'Hero3/com_godw.list_god_item_item'>,
    { skillIds, weaponStar }: Artifacts,
  ): void {
    const row = artifactRow(id)!;
    const star = weaponStar[id] ?? 0;
    item.getChild('lod_icon').url = `res/Icon/Temple/${id}.png`;
    item.getChild('text_godw_name').text = star ? nameWithStar(row.name, star) : row.name;
    const list = item.getChild('list_stone');
    list.itemRenderer = (index: number, slot: UiOf<'Hero3/com_godw.list_god_item_item.list_stone_item'>) =>
      this.drawStone(id + SITES[index], slot);
    list.numItems = SITES.length;
    const [skill, level] = this.skillOf(id, skillIds);
    ComSlot.setComSlot(item.getChild('com_skill').getChild('comSlot'), `${ComSlot.T_SKILLS}:${skill}:${level}`);
  }

  /**
   * The skill of an artifact and its level. `learnedSkills` has the levels of the skills that the player has learned.
   * Their ids may differ from the artifact's first skill in the last two digits.
   */
  private skillOf(artifact: number, learnedSkills: Artifacts['skillIds']): [skill: number | string, level: number] {
    // "kind:skill,…"
    const firstSkill = Number(splitList(artifactRow(artifact)!.skill)[0]?.split(':')[1]) || 0;
    const baseOf = (skill: number) => Math.floor(skill / 100);
    const learned = Object.entries(learnedSkills).find(([skill]) => baseOf(Number(skill)) === baseOf(firstSkill));
    return learned ?? [firstSkill, this.getRealLv(artifact)];
  }

  /** Shows a site of an artifact: its stone, or from which level on the player can set one there. */
  private drawStone(site: number, slot: UiOf<'Hero3/com_godw.list_god_item_item.list_stone_item'>): void {
    const stone = this.stones.get(site);
    const neededLevel = artifactRow(site)?.needlv ?? 0;
    const isUnlocked = neededLevel <= this.playerLevel;
    const emptySite = isUnlocked ? StoneState.EMPTY : StoneState.LOCKED;
    slot.setPage('c_state', stone ? StoneState.SET : emptySite);
    slot.getChild('text_limite').text = TemplateReader.getLanguageById2(Text.FROM_LEVEL, neededLevel);
    slot.offAll(this);
    if (!stone) return;
    slot.getChild('lod_godWeapon').url = ResConfig.getUItemIconUrl(stone.id);
    slot.getChild('text_num').text = String(stone.level);
    slot.onClick(this, () =>
      openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, { str: `${ComSlot.ITEM}:${stone.id}:0` }),
    );
  }
}

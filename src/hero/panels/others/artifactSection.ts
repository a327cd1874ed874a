import { GameDataConfig } from '../../../core/GameDataConfig';
import { num } from '../../../core/num';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { ResConfig } from '../../../core/ResConfig';
import { splitList } from '../../../core/splitList';
import { type RowOf, TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { ARTIFACTS, artifactSums, isSkillStone, propText, SITES } from '../../../court/artifactRules';
import { attributesAt } from '../../../court/artifactLevels';
import { artifactRow } from '../../../court/artifactProps';
import { TempleArtifactLogic } from '../../../court/TempleArtifactLogic';
import type { UiOf } from '../../../engine/ui/UiComponent';
import type { Messages } from '../../../generated/proto/messages';
import { Page } from '../../../ui/framework/Page';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { attributeLines, showAttributes } from '../shared/attributeLines';
import { stack } from './stack';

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
 * The artifacts of another player with their stones and attributes. An artifact has several sites, each for one stone.
 * The artifact 100, for example, has the sites 101 to 106 (`SITES`). `artifactRow` returns the table row of both. The
 * attributes are listed by the country of the artifacts.
 */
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
    // Places these lists one below the other and hides the empty ones.
    stack(this, ARTIFACTS_TOP, view.getChild('list_text'), ...countryLists, list);
    return true;
  }

  private stonesIn(artifact: number): Item[] {
    return SITES.flatMap((site) => this.stones.get(artifact + site) ?? []);
  }

  /** The attributes of an artifact and its stones, as a text for `attributeLines`. */
  private attributesOf(artifact: number): string {
    const stones = this.stonesIn(artifact).map(({ funid, data }) => ({ kind: funid, data }));
    return propText(artifactSums(artifactRow(artifact)!, stones));
  }

  /** Level that a stone gives to the artifact's skill; 1 without such a stone. */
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
    // `CHINA_NUM` has the ids of the texts for the numbers from 1 on.
    const numeral = star ? TemplateReader.getLanguageById(String(GameDataConfig.CHINA_NUM[star - 1])) : '';
    item.getChild('text_godw_name').text = star
      ? TemplateReader.getLanguageById2(Text.NAME_AND_STAR, row.name, numeral)
      : row.name;

    const list = item.getChild('list_stone');
    list.itemRenderer = (index: number, slot: UiOf<'Hero3/com_godw.list_god_item_item.list_stone_item'>) =>
      this.drawStone(id + SITES[index], slot);
    list.numItems = SITES.length;
    const [skill, level] = this.skillOf(id, skillIds);
    ComSlot.setComSlot(item.getChild('com_skill').getChild('comSlot'), `${ComSlot.T_SKILLS}:${skill}:${level}`);
  }

  /**
   * The skill of an artifact and its level. `learnedSkills` has the levels of the skills that the player has learned.
   * Their ids may differ from the artifact's first skill in the last two digits. If he has not learned this one, its
   * stone determines the level.
   */
  private skillOf(artifact: number, learnedSkills: Artifacts['skillIds']): [skill: number | string, level: number] {
    // "kind:skill,…"
    const firstSkill = Number(splitList(artifactRow(artifact)!.skill)[0]?.split(':')[1]) || 0;
    const baseOf = (skill: number) => Math.floor(skill / 100);
    const learned = Object.entries(learnedSkills).find(([skill]) => baseOf(Number(skill)) === baseOf(firstSkill));
    if (!learned) return [firstSkill, this.getRealLv(artifact)];
    const [skill, level] = learned;
    return [skill, level];
  }

  /**
   * Shows a site of an artifact: its stone, or from which level on the player can set one there.
   */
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

/**
 * Country of an artifact, from 0: artifacts 100, 400 and 700 belong to the first, 200, 500 and 800 to the second one.
 */
const countryOf = (artifact: number): number => (artifact / 100 - 1) % COUNTRY_LISTS.length;

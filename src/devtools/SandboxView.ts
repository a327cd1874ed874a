import { CampaginLogic } from '../battle/CampaginLogic';
import type { BattleSetup, HeroBattleInfo } from '../battle/sim/types';
import { BattleType } from '../core/BattleType';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { editSide, firstSkills, skillText, type SlotTexts } from './sandbox';

type View = UiOf<'Battle/BattleTest.view4'>;
type Side = ReturnType<View['getChild']> & UiOf<'Battle/BattleTest.view4.com_view1'>;
type Slot = UiOf<'Battle/BattleTest.view4.com_view1.com_hero0'>;

const POSITIONS = [0, 1, 2, 3, 4] as const;
const SAMPLE_ATTACKERS = '8185';
const SAMPLE_DEFENDERS = '8186';

/** Editor for a battle between two teams: heroes, troops and skills can be changed before the battle begins. */
export class SandboxView {
  private setup: BattleSetup | null = null;
  private editedUnit: HeroBattleInfo | null = null;

  constructor(private readonly view: View) {
    const n = (name: 'txt_id1' | 'txt_id2' | 'txt_guanqia') => Number(view.getChild(name).text) || 0;
    view.getChild('btn_load2').onClick(this, () => CampaginLogic.instBattleReq(n('txt_id1'), n('txt_id2'), false));
    view.getChild('btn_battle').onClick(this, this.fight);
    view
      .getChild('btn_guanqia')
      .onClick(this, () => CampaginLogic.reqBattleInfo(BattleType.COMBAT_TYPE_ZX, n('txt_guanqia')));
    view.getChild('btn_report').onClick(this, () => CampaginLogic.reqViewReport(view.getChild('txt_report').text));
    const editor = view.getChild('com_propedit');
    editor.getChild('btn_close').onClick(this, () => (editor.visible = false));
    editor.getChild('btn_save').onClick(this, this.saveValues);
  }

  show(): void {
    this.view.getChild('txt_id1').text = SAMPLE_ATTACKERS;
    this.view.getChild('txt_id2').text = SAMPLE_DEFENDERS;
  }

  /** Shows a battle setup from the server: the heroes and troops of both sides. */
  load(setup: BattleSetup): void {
    this.setup = setup;
    this.showSide(this.side('com_view1'), setup.atkInfos);
    this.showSide(this.side('com_view2'), setup.defInfos);
  }

  private showSide(side: Side, team: BattleSetup['atkInfos']): void {
    for (const place of POSITIONS) {
      this.showUnit(slotOf(side, 'com_hero', place), team[place]?.heroInfo, TemplateReader.HERO);
      this.showUnit(slotOf(side, 'com_soldier', place), team[place]?.armyInfo, TemplateReader.ARMY);
    }
  }

  private side(name: 'com_view1' | 'com_view2'): Side {
    return this.view.getChild(name) as Side;
  }

  /** Shows a hero or troop. If another id is typed in, the skills of that unit replace the shown ones. */
  private showUnit(slot: Slot, unit: HeroBattleInfo | undefined, table: string): void {
    const idField = slot.getChild('txt_hero');
    const skillField = slot.getChild('txt_skill');
    const editButton = slot.getChild('btn_edit');
    idField.text = unit ? String(unit.defId) : '';
    skillField.text = skillText(unit?.skill);
    idField.offAll(this);
    idField.on('change', this, () => {
      const typedUnit = TemplateReader.getTemplateById(table, idField.text.trim());
      if (typedUnit && typedUnit.id !== unit?.defId) skillField.text = firstSkills(typedUnit.sk);
    });
    editButton.enabled = !!unit;
    editButton.offAll(this);
    if (unit) editButton.onClick(this, () => this.editValues(unit));
  }

  /** Opens the list of a unit's values, such as attack and health, to change them for the battle. */
  private editValues(unit: HeroBattleInfo): void {
    this.editedUnit = unit;
    const editor = this.view.getChild('com_propedit');
    const entries = Object.entries(unit.props ?? {});
    const list = editor.getChild('list_prop');
    list.itemRenderer = (index: number, item: UiOf<'Battle/BattleTest.view4.com_propedit.list_prop_item'>) => {
      const [name, value] = entries[index];
      item.getChild('txt_propname').text = name;
      item.getChild('input_prop').text = String(value);
    };
    list.numItems = entries.length;
    editor.visible = true;
  }

  /** Takes the values from the list that `editValues` has opened. */
  private saveValues(): void {
    const editor = this.view.getChild('com_propedit');
    for (const row of editor.getChild('list_prop').children) {
      const item = row as UiOf<'Battle/BattleTest.view4.com_propedit.list_prop_item'>;
      this.editedUnit!.props![item.getChild('txt_propname').text] = Number(item.getChild('input_prop').text) || 0;
    }
    editor.visible = false;
  }

  /** Starts the battle with the ids, skills and values from the editor. */
  private fight(): void {
    if (!this.setup) return;
    const { atkInfos, defInfos } = this.setup;
    // `load` shows the edited setup and stores it in `this.setup`.
    this.load({
      ...this.setup,
      atkInfos: editSide(atkInfos, textsOf(this.side('com_view1'))),
      defInfos: editSide(defInfos, textsOf(this.side('com_view2'))),
    });
    CampaginLogic.beiginBattle(this.setup);
  }
}

function slotOf(side: Side, kind: 'com_hero' | 'com_soldier', place: (typeof POSITIONS)[number]): Slot {
  return side.getChild(`${kind}${place}`) as Slot;
}

function textsOf(side: Side): SlotTexts[] {
  const read = (slot: Slot) => ({ id: slot.getChild('txt_hero').text, skill: slot.getChild('txt_skill').text });
  return POSITIONS.map((place) => ({
    hero: read(slotOf(side, 'com_hero', place)),
    troop: read(slotOf(side, 'com_soldier', place)),
  }));
}

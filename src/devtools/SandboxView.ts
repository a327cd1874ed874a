import { CampaginLogic } from '../battle/CampaginLogic';
import type { BattleSetup, HeroBattleInfo } from '../battle/sim/types';
import { BattleType } from '../core/BattleType';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { editSide, firstSkills, skillText, type SlotTexts } from './sandbox';

type View = UiOf<'Battle/BattleTest.view4'>;
type Side = ReturnType<View['getChild']> & UiOf<'Battle/BattleTest.view4.com_view1'>;
type Slot = UiOf<'Battle/BattleTest.view4.com_view1.com_hero0'>;

const PLACES = [0, 1, 2, 3, 4] as const;
const ATTACKERS = '8185';
const DEFENDERS = '8186';

/** Editor for a battle between two teams: heroes, troops and skills can be changed before the battle begins. */
export class SandboxView {
  private setup: BattleSetup | null = null;
  private edited: HeroBattleInfo | null = null;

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
    editor.getChild('btn_save').onClick(this, this.keepValues);
  }

  show(): void {
    this.view.getChild('txt_id1').text = ATTACKERS;
    this.view.getChild('txt_id2').text = DEFENDERS;
  }

  load(setup: BattleSetup): void {
    this.setup = setup;
    for (const [side, infos] of [
      [this.side('com_view1'), setup.atkInfos],
      [this.side('com_view2'), setup.defInfos],
    ] as const) {
      for (const place of PLACES) {
        this.fill(slotOf(side, 'com_hero', place), infos[place]?.heroInfo, TemplateReader.HERO);
        this.fill(slotOf(side, 'com_soldier', place), infos[place]?.armyInfo, TemplateReader.ARMY);
      }
    }
  }

  private side(name: 'com_view1' | 'com_view2'): Side {
    return this.view.getChild(name) as Side;
  }

  private fill(slot: Slot, unit: HeroBattleInfo | undefined, table: string): void {
    const id = slot.getChild('txt_hero');
    const skill = slot.getChild('txt_skill');
    const edit = slot.getChild('btn_edit');
    id.text = unit ? String(unit.defId) : '';
    skill.text = skillText(unit?.skill);
    id.offAll(this);
    id.on('change', this, () => {
      const row = TemplateReader.getTemplateById(table, id.text.trim());
      if (row && row.id !== unit?.defId) skill.text = firstSkills(row.sk);
    });
    edit.enabled = !!unit;
    edit.offAll(this);
    if (unit) edit.onClick(this, () => this.editValues(unit));
  }

  private editValues(unit: HeroBattleInfo): void {
    this.edited = unit;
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

  private keepValues(): void {
    const editor = this.view.getChild('com_propedit');
    for (const row of editor.getChild('list_prop').children) {
      const item = row as UiOf<'Battle/BattleTest.view4.com_propedit.list_prop_item'>;
      this.edited!.props![item.getChild('txt_propname').text] = Number(item.getChild('input_prop').text) || 0;
    }
    editor.visible = false;
  }

  private fight(): void {
    if (!this.setup) return;
    const { atkInfos, defInfos } = this.setup;
    this.load({
      ...this.setup,
      atkInfos: editSide(atkInfos, textsOf(this.side('com_view1'))),
      defInfos: editSide(defInfos, textsOf(this.side('com_view2'))),
    });
    CampaginLogic.beiginBattle(this.setup);
  }
}

function slotOf(side: Side, kind: 'com_hero' | 'com_soldier', place: (typeof PLACES)[number]): Slot {
  return side.getChild(`${kind}${place}`) as Slot;
}

function textsOf(side: Side): SlotTexts[] {
  const read = (slot: Slot) => ({ id: slot.getChild('txt_hero').text, skill: slot.getChild('txt_skill').text });
  return PLACES.map((place) => ({
    hero: read(slotOf(side, 'com_hero', place)),
    troop: read(slotOf(side, 'com_soldier', place)),
  }));
}

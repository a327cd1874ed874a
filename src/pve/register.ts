/*
 * Importing this module runs the registration of each mode imported below for its side effects,
 * then adds the panels for choosing a batch and for the instance list. Without its import here, a
 * mode would not be registered by this module.
 */
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { addPanels } from '../ui/framework/addPanels';
import { ComChooseBatchParam } from './ComChooseBatchParam';
import { page } from './panelKinds';
import './challengeTasks/register';
import './turnOver/register';
import './breakingRanks/register';
import './peakDuel/register';
import './expedition/register';
import './trials/register';
import './provingGround/register';
import './endlessTrial/register';
import './jointAssault/register';
import './west/register';
import './treasureHunt/register';
import './monsterHunt/register';
import './tower/register';
import './heroLadder/register';
import './council/register';

const { POPUPLAYER } = PanelManageLayer;
/**
 * The import stands inside a function, so the panel classes are loaded only when that function is
 * called.
 */
const panels = addPanels(
  () => import('./panels'),
  {
    name: PanelManageIdx.COM_CHOOSE_BATCH,
    _class: 'ComChooseBatch',
    resName: ['ImperialHouse', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new ComChooseBatchParam(),
  },
  {
    name: PanelManageIdx.INSTANCE_LIST,
    _class: 'InstanceList',
    ...page,
    functionID: FunctionManageIdx.HOME_BATTLE,
  },
);

/**
 * Merges the panel types into the shared interface for the type checker; nothing runs here.
 */
declare module '../core/features' {
  interface PanelTypes extends TypesOf<typeof panels> {}
}

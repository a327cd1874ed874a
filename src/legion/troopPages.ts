// Pages that this feature adds to the troops window.
import { forcePages } from '../citywar/forcePages';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { LegionMissionPerson } from './missions/LegionMissionPerson';

forcePages.set(FunctionManageIdx.LEGION_MISSION_PERSON, () => new LegionMissionPerson());

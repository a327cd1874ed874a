import { SceneType } from '../core/SceneType';
import { QF_SceneManage } from '../ui/framework/QF_SceneManage';
import { HomeScene } from './HomeScene';

QF_SceneManage.initSceneObject.push({ ID: SceneType.HOME, _class: HomeScene, name: 'HomeScene', resName: ['Common', 'MainInterface'] });

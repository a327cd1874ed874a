export { RMapFieldInfo } from './fieldInfo/RMapFieldInfo';

export { geData, InitGeData } from './ge-data';
export {
  emit,
  GeData,
  on,
  SELF,
  Socket,
  type SocketEmitter,
  type SocketProps,
  socketSymbol,
} from './socket';

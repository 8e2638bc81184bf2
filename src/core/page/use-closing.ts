import { useUnsavedWork } from './unsaved-work.ts';

/** Closes a dialog, but asks first when something in it would be lost. */
export function useClosing(isUnsaved: boolean, close: () => void): () => void {
  useUnsavedWork(isUnsaved);
  return () => {
    if (!isUnsaved || window.confirm('关闭将放弃未保存的修改，是否继续？')) close();
  };
}

import { useLocation, useSearchParams } from 'react-router';

/** A chat's address with "subchat=wechat" leads to what the two have said in WeChat. */
export function useWechatRecordView(): [isOpen: boolean, setIsOpen: (isOpen: boolean) => void] {
  const [query, setQuery] = useSearchParams();
  const { state } = useLocation();
  const setIsOpen = (isOpen: boolean) =>
    setQuery(
      (now) => {
        if (isOpen) now.set('subchat', 'wechat');
        else now.delete('subchat');
        return now;
      },
      { replace: true, state: state as unknown },
    );
  return [query.get('subchat') === 'wechat', setIsOpen];
}

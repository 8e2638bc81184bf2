import { HubFrame } from '#core/kit/HubFrame.tsx';
import DomainPreview from './DomainPreview.tsx';

const views = [
  { value: 'class', label: '班级看板' },
  { value: 'reports', label: '报告导出' },
];

export default function DataHub() {
  return (
    <HubFrame
      title="看板与报告"
      description="班级看板与报告导出统一入口；当前视图仅展示真实度，不创建第二份事实数据。"
      views={views}
    >
      {(view) => <DomainPreview key={view} routeId={`data.${view}`} />}
    </HubFrame>
  );
}

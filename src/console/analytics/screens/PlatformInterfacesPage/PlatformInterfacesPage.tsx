export default function PlatformInterfacesPage() {
  return null;
}

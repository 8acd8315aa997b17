/// <summary>The same way to steer by its second name; scenes use either.</summary>
public class TwinStickControllerB : TwinStickControllerA {}
